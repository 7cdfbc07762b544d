/** The rolling credits. A star makes a heading; two lines that follow each other stand side by side. */
export const CREDITS = `
*Quorvath

*A tale of ash and iron


*The Valley
Kilnmoor
a town with one fire left
The Ashen Reach
grey grass and grey weather
The Cold Forge
better left cold


*Those Who Stayed
Orsa
mends what the Reach breaks
Brand
asks no questions
Captain Veyra
marches for gold
Warden Ildrin
keeps the gate, and the keys
Hodd
knows the road east
Marl
knows the way back


*How It Was Made
Stone
heights under one cold light
Fire
noise that rises
Figures
solids, turned eight ways
Songs
plucked strings, skins and pipes in D
Iron
a bar, a hammer and a large room
Films
an ember and three blows


*Letters
The Cinzel Project Authors


*All pictures, words and sounds are this project's own


*Keep the fire
`.trim();
