/** The shell's online flows with their real screens, against the local service and without a browser. */
import assert from "node:assert/strict";
import { after, type TestContext, test } from "node:test";
import { fall } from "../engine/server/combat/hero-death.ts";
import { gainExperience } from "../engine/server/heroes.ts";
import { engineWithSampleGame } from "../engine/testing/engine.ts";
import { startTestService } from "../service/testing/test-service.ts";
import type { SoundPlayEvent } from "../site/audio/sound-requests.ts";
import type { EngineModule } from "../site/engine/engine.ts";
import { SID } from "../site/engine/packets/chat-messages.ts";
import { MCP, mcpPacket, REALM_REPLIES } from "../site/engine/packets/realm-messages.ts";
import { SERVER_PACKETS } from "../site/engine/packets/server-packets.ts";
import { SOUND_EVENT, type UnitSoundEvent } from "../site/engine/records/sounds.ts";
import { TOWN_LEVELS } from "../site/engine/towns.ts";
import { PLAYER_MODE } from "../site/engine/values.ts";
import { lateAnswer, userOf } from "../site/front-end/online/testing/sample-screens.ts";
import { canvasDocument, contextOf, testCanvas } from "../site/lib/testing/canvas.ts";
import { until } from "../site/lib/testing/until.ts";
import { NOBODY_TO_REPLY } from "../site/online/chat/skar-slash.ts";
import { serviceTransport } from "../site/online/realm-service-url.ts";
import type { SkarServerList } from "../site/online/skar-servers.ts";
import { createSoundTriggers } from "../site/shell/audio/game-sounds.ts";
import { characterCreation } from "../site/shell/front-end/character-creation.ts";
import { openCharacterCreate } from "../site/shell/front-end/character-entry.ts";
import { characterSelect } from "../site/shell/front-end/character-select.ts";
import { connectConfiguredRealm } from "../site/shell/front-end/connect.ts";
import { currentFrontEnd } from "../site/shell/front-end/front-end-screens.ts";
import { readAdvancement } from "../site/shell/hero/readers.ts";
import { realmDeath } from "../site/shell/joined/after-death.ts";
import { advanceRealmClientUnits } from "../site/shell/joined/connection/client-frame.ts";
import { closeRealm } from "../site/shell/joined/connection/release.ts";
import { realmHud } from "../site/shell/joined/game-models.ts";
import { createClientViews } from "../site/shell/joined/joined-view.ts";
import { refreshRealmView } from "../site/shell/joined/refresh-view.ts";
import { opened } from "../site/shell/online/connections.ts";
import { installOnline } from "../site/shell/online/flows.ts";
import { sendGameLine } from "../site/shell/social/game-line.ts";
import { clientView } from "../site/shell/state/client-view.ts";
import type { KeyPress } from "../site/shell/state/owners.ts";
import { SCREEN } from "../site/shell/state/screens.ts";
import { createShell, gameText, type Shell } from "../site/shell/state/shell.ts";
import { fakePage, fetcherWithAll } from "../site/shell/testing/fake-shell.ts";
import { PageSocket } from "./play-online.ts";

const service = await startTestService();
after(service.stop);
/** Nothing is drawn here, so each game is read from its packets without a scene. */
const noScene = { _q9_drlg_client_tiles: { value: undefined } };
const module: EngineModule = Object.create((await engineWithSampleGame()).module, noScene);
const server = { region: "Local", host: "127.0.0.1", ws: `${service.address}skrn` };

const sockets: InstanceType<typeof PageSocket>[] = [];
/** Called when a page dials the server with this name. */
const onDial = new Map<string, () => void>();
globalThis.WebSocket = class extends PageSocket {
  constructor(url: string | URL) {
    super(url);
    sockets.push(this);
    onDial.get(String(url).split("/").at(-1)!)?.();
  }
};

// The title asks its host for the list of regions until it has an answer.
globalThis.fetch = async () => new Response("[]");

/** A visitor who has signed up with the password "pw", and is on the creation screen. */
async function signUp(t: TestContext, account: string) {
  const page = fakePage({
    canvas: testCanvas(800, 600),
    document: canvasDocument,
    now: () => performance.now(),
    engineModule: () => module,
  });
  const shell: Shell = createShell(
    page as never,
    {
      redraw() {},
      buildScreen() {},
      clientViews: () => views,
      loadOnline: async () => flows,
    } as never,
  );
  shell.files.fetcher.object = fetcherWithAll();
  // No host serves this page, and the title menu would ask it for the regions again and again.
  shell.title.servers = Promise.resolve({ enabled: false, servers: [], error: "", url: "" });
  const views = createClientViews(shell);
  const flows = installOnline(shell);
  t.after(() => flows.leaveRealmLogin(shell));
  const login = () => shell.online.skarLogin.object!;
  const lobby = () => shell.online.skarLobby.object!;

  const visitor = {
    ...{ shell, flows, login, lobby },
    async connect(): Promise<void> {
      flows.leaveRealmLogin(shell);
      flows.showConfiguredRealmLogin(shell, server, await opened(serviceTransport(server, "skrn")));
    },
    /** Clicks a control of the login screen, types, and waits for the server's answer. */
    async fill(control: string, text = ""): Promise<void> {
      await userOf(login()).click(control);
      await userOf(login()).type(text);
      await until("the login screen is free", () => !login().evidence.busy);
    },
    createHero: (name: string, hardcore = false) =>
      flows.createRealmCharacter(shell, { name, playerClass: 4, checkboxes: { expansion: true, hardcore } } as never),
    cards: () => shell.saves.savedCharacters.map(({ name, dead }) => (dead ? `${name} (dead)` : name)),
    async createGame(name: string, panel = "create"): Promise<void> {
      await userOf(lobby()).click(panel);
      await userOf(lobby()).type(`${name}\n`);
    },
    /** Lets the next join wait for its town's files until the returned function is called. */
    holdTown(): () => void {
      let come = () => {};
      const read = new Promise<void>((resolve) => {
        come = resolve;
      });
      shell.joined.levelAhead = { level: TOWN_LEVELS[0]!, since: 0, isRead: false, read };
      return come;
    },
    async play(hero: string, game: string): Promise<void> {
      flows.enterSkarLobby(shell, hero);
      await visitor.createGame(game);
      await until("the join ends", () => shell.connection.realmTransport.state !== "joining");
      assert.equal(shell.connection.realmTransport.state, "session-open", shell.connection.realmTransport.error);
      shell.joined.realmSceneActive = true;
    },
    quitLobby: () => userOf(lobby()).click("quit"),
  };
  await visitor.connect();
  await visitor.fill("create");
  await visitor.fill("agree", `${account}\tpw\tpw\n\n`);
  assert.equal(shell.screen, SCREEN.CREATE);
  return visitor;
}

test("the three account forms work on the connection of a refused logon", async (t) => {
  const { shell, login, connect, fill } = await signUp(t, "forms");
  await connect();
  const sent = t.mock.method(shell.connection.realmFlow!.skrn!, "send");
  const lastRequest = () => sent.mock.calls.at(-1)!.arguments[0][1];
  async function dismiss(body: string | number): Promise<void> {
    assert.equal(login().evidence.notice?.body, typeof body === "string" ? body : gameText(shell, body));
    await fill("ok");
  }

  await fill("account", "forms\twrong\n");
  await dismiss(5207);
  await fill("resetPassword", "a@b\n");
  await dismiss(11104);
  assert.equal(lastRequest(), SID.RESETPASSWORD);
  await fill("changeEmail", "a@b\tc@d\n");
  await dismiss("Your request was sent.");
  assert.equal(lastRequest(), SID.CHANGEEMAIL);
  await fill("changePassword", "wrong\tnew\tnew\n");
  await dismiss(5207);
  await fill("password", "pw\n");
  assert.deepEqual([shell.screen, shell.connection.realmFlow?.account?.credentials.password], [SCREEN.CREATE, "new"]);
});

test("a hero is deleted, a refusal keeps the list, and a lost realm leads to the title", async (t) => {
  const { shell, flows, createHero, cards } = await signUp(t, "deletes");
  for (const name of ["Ash", "Birch", "Cedar"]) await createHero(name);
  async function remove(name: string) {
    const { status } = await flows.deleteRealmCharacterFromSelect(shell, name);
    return [status, shell.frontEnd.charSelectError, ...cards()];
  }
  service.world().characters.set("Birch", null);
  assert.deepEqual(await remove("Birch"), ["deleted", "The character could not be deleted.", "Ash", "Birch", "Cedar"]);
  assert.deepEqual(await remove("Ash"), ["deleted", "", "Birch", "Cedar"]);
  assert.ok(!service.world().characters.get("Ash"));

  service.restart();
  assert.equal((await remove("Cedar"))[0], "delete-failed");
  assert.deepEqual([shell.screen, shell.connection.realmFlow], [SCREEN.TITLE, null]);
});

test("CANCEL takes a create out of the realm's queue, and the next one works", async (t) => {
  const { shell, flows, lobby, createHero, createGame } = await signUp(t, "queued");
  await createHero("Dale");
  flows.enterSkarLobby(shell, "Dale");
  const session = shell.connection.realmFlow!.mcpSession!;
  await until("the hero is logged on", () => session.characterLoggedOn);

  // The local service is never busy, so the test plays the realm that is.
  const sent = t.mock.method(session.transport, "send", () => true);
  await createGame("line");
  const data = mcpPacket(MCP.QUEUE, REALM_REPLIES.queue.compose({ place: 7 }));
  (sockets.findLast(({ url }) => url.endsWith("/mcp")) as unknown as NodeJS.EventEmitter).emit("message", data, true);
  await until("the place is shown", () => lobby().evidence.queue === 7);
  const account = shell.connection.realmFlow!.account!;
  account.chatLink!.session!.say("/w *Dale wait");
  await until("a whisper has come", () => lobby().evidence.chat.some(({ text }) => text.endsWith("whispers: wait")));
  await userOf(lobby()).click("cancel");
  await until("no other log repeats it", () => account.unreadLines.length === 0);
  const { panel, busy, queue, notice } = lobby().evidence;
  assert.deepEqual([panel, busy, queue, notice], [null, false, null, null]);
  assert.deepEqual(
    sent.mock.calls.map((call) => call.arguments[0]![2]),
    [MCP.CREATEGAME, MCP.CANCEL],
  );

  sent.mock.restore();
  await createGame("");
  await until("the game is joined", () => shell.connection.realmTransport.state === "session-open");
});

test("a hero still plays after another was created since his lobby", async (t) => {
  const { shell, flows, createHero, quitLobby, play } = await signUp(t, "second");
  await createHero("Elm");
  flows.enterSkarLobby(shell, "Elm");
  await until("the hero is logged on", () => shell.connection.realmFlow!.mcpSession!.characterLoggedOn);
  await quitLobby();
  await createHero("Fir");
  await play("Elm", "wood");
});

test("a hero is chosen once he is created, and when he has left the lobby", async (t) => {
  const { shell, flows, createHero, quitLobby } = await signUp(t, "returns");
  const chosen = () => {
    characterSelect.step(shell);
    const { characters, selected } = shell.frontEnd.charSelect.object!.evidence;
    return characters[selected]?.name;
  };
  for (const name of ["Alder", "Birch", "Hawthorn"]) {
    await createHero(name);
    assert.equal(chosen(), name);
  }
  flows.enterSkarLobby(shell, "Birch");
  await quitLobby();
  assert.equal(chosen(), "Birch");
});

test("the hero who was chosen last plays, however quickly he was changed", async (t) => {
  const { shell, flows, createHero, createGame } = await signUp(t, "wavers");
  for (const name of ["Quince", "Rowan"]) await createHero(name);
  flows.enterSkarLobby(shell, "Quince");
  await until("the hero is logged on", () => shell.connection.realmFlow!.mcpSession!.characterLoggedOn === "Quince");
  for (const name of ["Rowan", "Quince"]) flows.enterSkarLobby(shell, name);
  await createGame("mind");
  await until("the join ends", () => shell.connection.realmTransport.state !== "joining");
  assert.equal(
    shell.connection.realmTransport.result?.character?.name,
    "Quince",
    shell.connection.realmTransport.error,
  );
});

test("CANCEL leads back to the lobby at every moment of a create and of a join, and the next one works", async (t) => {
  const { shell, flows, lobby, createHero, createGame, holdTown } = await signUp(t, "changes");
  await createHero("Sorrel");
  service.ticketFor("Host", 4, "Open");
  const game = service.world().games.find("Open")!;
  flows.enterSkarLobby(shell, "Sorrel");
  const { chatLink } = shell.connection.realmFlow!.account!;
  const cancel = () => userOf(lobby()).click("cancel");
  const backInLobby = async () => {
    await until("the lobby is free", () => shell.screen === SCREEN.SKAR_LOBBY && !lobby().evidence.busy);
    assert.deepEqual([lobby().evidence.panel, lobby().evidence.notice], [null, null]);
    assert.equal(shell.connection.realmTransport.state, "lobby");
  };
  for (const [panel, name] of [
    ["create", "start"],
    ["join", "open"],
  ] as const) {
    await createGame(name, panel);
    await cancel();
    await backInLobby();
    for (const moment of ["dialled", "open"]) {
      const cancelled = new Promise<void>((resolve) => {
        onDial.set("q9gs", () => {
          onDial.clear();
          if (moment === "dialled") void cancel().then(resolve);
          else sockets.at(-1)!.addEventListener("open", () => void cancel().then(resolve));
        });
      });
      await createGame(name, panel);
      await cancelled;
      await backInLobby();
    }
  }
  holdTown();
  await createGame("open", "join");
  await until("he waits for his town", () => game.server.game.heroes.size === 1);
  await cancel();
  await backInLobby();
  await until("his hero has left the game", () => game.server.game.heroes.size === 0);
  await userOf(lobby()).click("chat");
  await until("the new lobby knows who is in the channel", () => lobby().evidence.users.length > 0);
  await createGame("open", "join");
  await until("the game is joined", () => shell.connection.realmTransport.state === "session-open");
  assert.equal(shell.connection.realmFlow!.account!.chatLink, chatLink);
});

test("a join outlasts a town that takes two minutes to come, and its server hears from the page", async (t) => {
  const { shell, flows, createHero, createGame, holdTown } = await signUp(t, "distant");
  await createHero("Yew");
  flows.enterSkarLobby(shell, "Yew");
  await until("the hero is logged on", () => shell.connection.realmFlow!.mcpSession!.characterLoggedOn);
  const come = holdTown();
  t.mock.timers.enable({ apis: ["setTimeout", "setInterval", "Date"], now: Date.now() });
  await createGame("far");
  await until("he waits for his town", () => shell.connection.realmFlow!.q9gsKeepAlive);
  for (let seconds = 0; seconds < 120; seconds += 5) t.mock.timers.tick(5000);
  come();
  await until("the join ends", () => shell.connection.realmTransport.state !== "joining");
  assert.equal(shell.connection.realmTransport.state, "session-open", shell.connection.realmTransport.error);
  assert.equal(shell.connection.realmFlow!.q9gsKeepAlive!.sent, 24);
});

test("a join whose server has gone doesn't wait for its town", async (t) => {
  const { shell, flows, createHero, createGame, holdTown } = await signUp(t, "stranded");
  await createHero("Rue");
  flows.enterSkarLobby(shell, "Rue");
  holdTown();
  await createGame("gone");
  await until("he waits for his town", () => shell.connection.realmFlow!.q9gsKeepAlive);
  sockets.at(-1)!.close();
  await until("the login screen says so", () => shell.screen === SCREEN.SKAR_LOGIN);
});

test("a loading screen has a time limit for the server, and none for files that are still coming", async (t) => {
  const { shell, createHero, play, holdTown } = await signUp(t, "patient");
  await createHero("Moss");
  await play("Moss", "marsh");
  const { joined, connection } = shell;
  t.mock.method(connection.joinLoading, "expired", () => true);
  Object.assign(shell.page, { context: contextOf(testCanvas(800, 600)) });
  const staysAfterFrame = () => {
    currentFrontEnd(shell)!.draw(shell, 800, 600);
    return connection.joinLoading.shown;
  };
  joined.realmSceneActive = false;
  holdTown();
  assert.equal(staysAfterFrame(), true);
  joined.levelAhead = null;
  assert.equal(staysAfterFrame(), false);
});

const ESCAPE = { code: "Escape", event: { code: "Escape", preventDefault() {} } } as KeyPress;

test("after a game whose chat line broke, an impatient player goes on to his heroes and back", async (t) => {
  const { shell, flows, lobby, createHero, createGame, play, cards } = await signUp(t, "impatient");
  await createHero("Tansy");
  await play("Tansy", "lonely");
  const { chatLink } = shell.connection.realmFlow!.account!;
  sockets.findLast(({ url }) => url.endsWith("/skrn"))!.close();
  await until("the chat is lost", () => !chatLink!.session?.open && service.world().logons.size === 0);
  const isDialled = new Promise<void>((resolve) => onDial.set("skrn", resolve));
  void clientView(shell).commands.saveAndExit();
  await isDialled;
  onDial.clear();
  assert.ok(shell.online.skarLobby.object?.evidence.busy, "the lobby is on its way");
  currentFrontEnd(shell)!.key!(shell, ESCAPE);
  assert.equal(shell.screen, SCREEN.SELECT);
  await createHero("Teasel");
  assert.deepEqual([shell.screen, cards()], [SCREEN.SELECT, ["Tansy", "Teasel"]]);
  flows.enterSkarLobby(shell, "Teasel");
  await createGame("merry");
  await until("the join ends", () => shell.connection.realmTransport.state !== "joining");
  assert.equal(shell.connection.realmTransport.error, "");
  assert.equal(lobby().evidence.character.name, "Teasel");
});

test("Escape leaves a game that loads, and then a realm that is silent", async (t) => {
  const { shell, createHero, play } = await signUp(t, "escapes");
  await createHero("Thrift");
  await play("Thrift", "slow");
  const press = () => currentFrontEnd(shell)!.key!(shell, ESCAPE);
  const { joined, connection } = shell;
  joined.realmAnimationFrame = 1;
  press();
  assert.equal(connection.realmTransport.state, "session-open", "the press was meant for a film, or for his corpse");
  joined.realmAnimationFrame = 0;
  joined.realmSceneActive = false;
  onDial.set("mcp", () => {
    onDial.clear();
    sockets.at(-1)!.send = () => {};
  });
  press();
  await until("the lobby is on its way", () => shell.online.skarLobby.object?.evidence.busy);
  press();
  assert.equal(shell.screen, SCREEN.SELECT);
  press();
  assert.deepEqual([shell.screen, connection.realmFlow], [SCREEN.TITLE, null]);
});

test("SKARNHOLD waits for the list of regions, unless it is cancelled", async (t) => {
  const { shell, flows } = await signUp(t, "hurries");
  const regions = lateAnswer();
  shell.title.servers = regions.promise as Promise<SkarServerList>;
  flows.leaveRealmLogin(shell);
  connectConfiguredRealm(shell);
  shell.title.screen.object!.key("Escape");
  assert.equal(shell.connection.realmTransport.state, "idle");
  connectConfiguredRealm(shell);
  regions.resolve({ enabled: true, servers: [server], error: "" });
  await until("the login screen is up", () => shell.screen === SCREEN.SKAR_LOGIN);
  assert.equal(shell.online.skarConnecting, null);
});

test("SKARNHOLD says so when the host offers no region", async (t) => {
  const { shell, flows } = await signUp(t, "strays");
  shell.title.servers = Promise.resolve({ enabled: false, servers: [], error: "" });
  flows.leaveRealmLogin(shell);
  connectConfiguredRealm(shell);
  await until("the notice is up", () => shell.connection.realmTransport.state === "failed");
  shell.title.screen.object!.key("Enter");
  assert.equal(shell.connection.realmTransport.state, "idle");
});

test("a chosen region outlasts its title screen, though the browser stores nothing", async (t) => {
  const { shell, flows } = await signUp(t, "emigrates");
  const servers = ["Near", "Far"].map((region) => ({ ...server, region }));
  shell.title.servers = Promise.resolve({ enabled: true, servers, error: "", url: "" });
  const title = () => shell.title.screen.object!;
  const regionIs = (name: string) => until(`${name} is chosen`, () => title().selectedGateway()?.region === name);
  flows.leaveRealmLogin(shell);
  await regionIs("Near");
  title().click(...title().targets(800, 600).GATEWAY!, 800, 600);
  for (const control of ["Far", "OK"]) title().click(...title().gatewayTargets(800, 600)[control]!, 800, 600);
  flows.leaveRealmLogin(shell);
  await regionIs("Far");
});

test("an answer that comes after online play was left changes nothing", async (t) => {
  const { shell, flows, createHero, cards } = await signUp(t, "departs");
  for (const name of ["Umber", "Vetch"]) await createHero(name);
  const answers = [createHero("Willow"), flows.deleteRealmCharacterFromSelect(shell, "Umber")];
  flows.leaveRealmLogin(shell);
  shell.screen = SCREEN.SELECT;
  shell.saves.savedCharacters = [];
  await Promise.all(answers);
  assert.deepEqual([shell.screen, cards()], [SCREEN.SELECT, []]);
});

test("a second hero is made while the first is still asked for", async (t) => {
  const { shell, createHero, cards } = await signUp(t, "makes");
  await createHero("Yarrow");
  const ask = (name: string) => {
    openCharacterCreate(shell);
    characterCreation.step(shell);
    const screen = shell.frontEnd.charCreate.object!;
    screen.chooseByKey("barbarian");
    screen.setName(name);
    screen.submit();
    return screen;
  };
  ask("Aspen").typeKey("Escape", "");
  ask("Briar");
  await until("both are listed", () => cards().length === 3);
  assert.deepEqual([shell.screen, cards()], [SCREEN.SELECT, ["Yarrow", "Aspen", "Briar"]]);
});

test("a hardcore hero who dies is listed as dead, and a new hero of his name is not", async (t) => {
  const { shell, flows, createHero, cards, quitLobby, play } = await signUp(t, "mortal");
  const backInLobby = () =>
    until("the lobby is back", () => shell.connection.realmTransport.state === "lobby" && !shell.online.lobbyReturn);
  await createHero("Gorse", true);
  await play("Gorse", "last");
  const { game } = service.world().games.find("Last")!.server;
  fall(game, [...game.heroes][0]!, 0);
  await until("the page sees the hero dead", () => {
    refreshRealmView(shell);
    return shell.joined.joinedSnapshot?.mode === PLAYER_MODE.DD;
  });
  assert.ok(shell.online.realmDeadNames.has("gorse"), "his line may break now");
  realmDeath(shell).escape(PLAYER_MODE.DD);
  assert.ok(realmDeath(shell).leaving);
  await backInLobby();
  await quitLobby();
  assert.deepEqual(cards(), ["Gorse (dead)"]);

  await flows.deleteRealmCharacterFromSelect(shell, "Gorse");
  await createHero("Gorse", true);
  await play("Gorse", "anew");
  await clientView(shell).commands.saveAndExit();
  await backInLobby();
  await quitLobby();
  assert.deepEqual(cards(), ["Gorse"]);
});

test("who asks again for the way out of a game stays in the lobby", async (t) => {
  const { shell, flows, createHero, play } = await signUp(t, "hasty");
  await createHero("Hazel");
  await play("Hazel", "brief");
  // The game is ending already, and the player doesn't wait for that.
  shell.connection.realmFlow!.q9gsLife!.hostLeft();
  await clientView(shell).commands.saveAndExit();
  await flows.leaveRealmGame(shell);
  assert.deepEqual([shell.screen, shell.connection.realmTransport.state], [SCREEN.SKAR_LOBBY, "lobby"]);
});

test("EXIT on the creation screen leads to a working login without a hero, and to the chosen one with some", async (t) => {
  const first = await signUp(t, "undecided");
  for (const meanwhile of [() => {}, service.restart]) {
    first.flows.cancelRealmCreation(first.shell);
    assert.equal(first.shell.screen, SCREEN.SKAR_LOGIN);
    meanwhile();
    await first.fill("resetPassword", "a@b\n");
    assert.equal(first.login().evidence.notice?.body, gameText(first.shell, 11104));
    await first.fill("ok");
    await first.fill("password", "pw\n");
    assert.equal(first.shell.screen, SCREEN.CREATE, "he can log in again");
  }

  const { shell, flows, createHero, cards } = await signUp(t, "decided");
  for (const name of ["Holly", "Ilex"]) await createHero(name);
  characterSelect.step(shell);
  const holly = shell.frontEnd.charSelect.object?.selectByName("Holly");
  shell.screen = SCREEN.CREATE;
  flows.cancelRealmCreation(shell);
  characterSelect.step(shell);
  assert.deepEqual([shell.screen, cards()], [SCREEN.SELECT, ["Holly", "Ilex"]]);
  assert.equal(shell.frontEnd.charSelect.object?.evidence.selected, holly);
});

test("the channel panel lists the server's channels and joins a typed one", async (t) => {
  const { shell, flows, lobby, createHero, quitLobby } = await signUp(t, "roams");
  await createHero("Ivy");
  flows.enterSkarLobby(shell, "Ivy");
  const { click, type } = userOf(lobby());
  await click("chat");
  await until("the first channel is joined", () => lobby().evidence.channel !== "");
  await click("channel");
  lobby().setChannels([]);
  await click("refresh");
  await until("the channels are listed", () => lobby().evidence.channels.length > 0);
  await click("channelName");
  await type("Cellar\n");
  await until("the typed channel is joined", () => lobby().evidence.channel === "Cellar");
  assert.equal(lobby().evidence.panel, null);

  await quitLobby();
  flows.enterSkarLobby(shell, "Ivy");
  await until("he is back in it", () => lobby().evidence.channel === "Cellar");
  t.mock.method(shell.connection.realmFlow!.account!.chatLink!, "join", () => assert.fail("he stays there"));
  await userOf(lobby()).click("chat");
});

test("without a realm session the chat server lists the games, and the ladder fails", async (t) => {
  const host = await signUp(t, "hosts");
  await host.createHero("Juniper");
  await host.play("Juniper", "open");

  const { shell, flows, lobby, createHero } = await signUp(t, "looks");
  await createHero("Kelp");
  closeRealm(shell.connection.realmFlow!);
  flows.enterSkarLobby(shell, "Kelp");
  await userOf(lobby()).click("join");
  await until("the game is listed", () => lobby().evidence.games.includes("Open"));
  await userOf(lobby()).click("ladder");
  await userOf(lobby()).click(lobby().evidence.controls.find((id) => /^ladder\d/.test(id))!);
  await until("the ladder has failed", () => lobby().evidence.notice?.includes("is not open"));
});

test("a command typed in a game is answered by the page or by the chat server", async (t) => {
  const { shell, createHero, play } = await signUp(t, "commands");
  await createHero("Larch");
  await play("Larch", "quiet");
  shell.screen = SCREEN.GAME;
  const lines = shell.messages.messageLines;
  sendGameLine(shell, "/r hello");
  assert.equal(lines.at(-1), NOBODY_TO_REPLY);
  const hears = (text: string) =>
    until(`"${text}" is in the log`, () => lines.some((line) => line.startsWith(`Larch whispers: ${text}`)));
  sendGameLine(shell, "/w *Larch an echo");
  await hears("an echo");

  // The next act is loading.
  shell.joined.realmSceneActive = false;
  shell.screen = SCREEN.SKAR_LOBBY;
  sendGameLine(shell, "/r another");
  await hears("another");

  sockets.findLast(({ url }) => url.endsWith("/skrn"))!.close();
  await until("the chat is lost", () => !shell.connection.realmFlow!.account!.chatLink!.session?.open);
  onDial.set("skrn", () => sockets.at(-1)!.close());
  sendGameLine(shell, "/w *Larch nothing");
  await until("he reads that nobody hears him", () => lines.at(-1)?.startsWith("Chat connection lost"));
  onDial.clear();
  sendGameLine(shell, "/w *Larch a third");
  await hears("a third");
  assert.ok(!lines.some((line) => line.startsWith("You have joined")), "the lobby's channel stays out of the game");
  shell.joined.realmSceneActive = true;
  void clientView(shell).commands.saveAndExit();
  const whisper = (text: string) => shell.connection.realmFlow!.account!.chatLink!.session!.say(`/w *Larch ${text}`);
  whisper("as he leaves");
  onDial.set("mcp", () => {
    onDial.clear();
    whisper("as he returns");
  });
  await until("the lobby has its news", () => shell.online.skarLobby.object?.evidence.news.length);
  await until("and its channel", () => shell.online.skarLobby.object?.evidence.channel);
  for (const text of ["as he leaves", "as he returns"]) {
    await until(`"${text}" is in the lobby`, () =>
      shell.online.skarLobby.object?.evidence.chat.some((line) => line.text.includes(text)),
    );
  }
});

test("a whisper that comes while a game loads is in the game's log", async (t) => {
  const { shell, flows, lobby, createHero, createGame, holdTown } = await signUp(t, "awaited");
  await createHero("Fern");
  flows.enterSkarLobby(shell, "Fern");
  const come = holdTown();
  await createGame("late");
  await until("he waits for his town", () => shell.connection.realmFlow!.q9gsKeepAlive);
  shell.connection.realmFlow!.account!.chatLink!.session!.say("/w *Fern hurry");
  await until("the whisper has come", () => lobby().evidence.chat.some(({ text }) => text.endsWith("whispers: hurry")));
  come();
  await until("the game is joined", () => shell.connection.realmTransport.state === "session-open");
  await until("its log has the whisper", () => shell.messages.messageLines.includes("Fern whispers: hurry"));
});

test("of two waypoints that are clicked before the first one answers, the menu is the second one's", async (t) => {
  const { shell, createHero, play } = await signUp(t, "wanders");
  await createHero("Poppy");
  await play("Poppy", "roads");
  const { q9gsPacketSize } = shell.connection.realmFlow!.protocol!;
  const menus = [21, 94].map((guid) => {
    realmHud(shell).feed(SERVER_PACKETS.waypoints.compose({ guid, flags: new Uint8Array(5) }), q9gsPacketSize);
    refreshRealmView(shell);
    return shell.panels.waypoint.id;
  });
  assert.deepEqual(menus, [21, 94]);
});

test("a hero can't be created once the realm is gone, and the visitor is sent back to log in", async (t) => {
  const { shell, createHero, cards } = await signUp(t, "late");
  closeRealm(shell.connection.realmFlow!);
  await createHero("Maple");
  assert.deepEqual([shell.screen, cards()], [SCREEN.SKAR_LOGIN, []]);
});

test("after a failed connection the list refuses a deletion itself, and keeps the hero", async (t) => {
  const { shell, createHero, cards } = await signUp(t, "keeps");
  await createHero("Nettle");
  characterSelect.step(shell);
  const screen = shell.frontEnd.charSelect.object!;
  shell.connection.realmTransport = { ...shell.connection.realmTransport, state: "failed" };
  screen.selectByName("Nettle");
  for (const button of ["DELETE CHARACTER", "DELETE_YES"] as const) {
    const point = screen.targets(800, 600)[button]!;
    screen.release(screen.press(...point, 800, 600)!, ...point, 800, 600);
  }
  assert.deepEqual([screen.evidence.confirm?.state, cards()], ["notice", ["Nettle"]]);
});

test("a level-up in a remote game sounds once, and the lobby shows the new level", async (t) => {
  const { shell, lobby, createHero, play } = await signUp(t, "grows");
  await createHero("Oak");
  await play("Oak", "loud");
  const heard: string[] = [];
  const player = {
    play: async ({ soundEvent }: UnitSoundEvent) => heard.push(`event ${soundEvent}`),
    playRow: async (_row: number, { kind = "" }: SoundPlayEvent = {}) => heard.push(kind),
    updateSpatialGain() {},
    close: async () => {},
  };
  shell.audio.unitSounds.object = player as never;
  shell.audio.triggers = createSoundTriggers(shell, player as never);
  const levelIs = (level: number) =>
    until(`the hero's level is ${level}`, () => {
      refreshRealmView(shell);
      advanceRealmClientUnits(shell, true);
      return readAdvancement(shell)?.level === level;
    });

  await levelIs(1);
  const { game } = service.world().games.find("Loud")!.server;
  for (const [experience, level] of [
    [500, 2],
    [1000, 3],
  ] as const) {
    gainExperience(game, [...game.heroes][0]!, experience);
    await levelIs(level);
  }
  const chimes = heard.filter((sound) => sound === "levelup" || sound === `event ${SOUND_EVENT.levelUp}`);
  assert.equal(chimes.length, 2);

  await clientView(shell).commands.saveAndExit();
  assert.equal(lobby().evidence.character.level, 3);
});
