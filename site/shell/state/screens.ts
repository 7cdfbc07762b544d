/** Every screen of the page, by the name that scripts read. */
export const SCREEN = Object.freeze({
  TITLE: "title",
  CREDITS: "credits",
  CINEMATICS: "cinematics",
  OTHER_MULTIPLAYER: "other-multiplayer",
  SKAR_LOGIN: "skar-login",
  SKAR_LOBBY: "skar-lobby",
  SELECT: "select",
  CREATE: "create",
  GAME: "game",
});

export type Screen = (typeof SCREEN)[keyof typeof SCREEN];
