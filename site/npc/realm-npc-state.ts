/** The conversation with a townsperson, as a state machine: server packets and the player's choices in, packets out. */
import { NPC_REQUEST } from "../engine/packets/client-packets.ts";
import { onOpcode, onPacket, packetDispatcher } from "../engine/packets/packet-dispatcher.ts";
import { cutPackets, type PacketSizer } from "../engine/packets/packet-run.ts";
import { ITEM_ACTION, LINE_MENU, NOBODY, SERVER_PACKETS } from "../engine/packets/server-packets.ts";
import { hasHirelings, ROADS } from "../engine/townsperson-services.ts";
import { UNIT_TYPE } from "../engine/values.ts";
import { decodeItemHeader } from "../joined/realm-items.ts";
import { type DealOutcome, type HireStats, isShop, type NpcStockEntry, type RealmNpcView } from "./conversation.ts";
import { type MenuConditions, type NpcMenuEntry, npcMenuEntries, talkEntries } from "./menu/menu-entries.ts";
import { talkSpeechId } from "./npc-topics.ts";
import { type NpcMessage, npcPackets, parseNpcInfo } from "./realm-npc-packets.ts";
import { hireRefusalString, LAST_ACCEPTED_RESULT, refusalString } from "./shop/refusals.ts";

export interface RealmNpcOptions extends MenuConditions {
  send(packet: Uint8Array): unknown;
  /** Whether this was heard since the hero's last click, so that it answers a second one made meanwhile. */
  isHeardAgain(what: string): boolean;
  /** −1 for a unit that is not in the scene. */
  classOf(guid: number): number;
  playerGuid(): number;
  questName(act: number, quest: number): string;
  /** The string index of the line that this class speaks next; negative for none. */
  speechId(action: "intro" | "gossip", classId: number): number;
  /** What a stocked item costs in this shop; null when it is not known. */
  transactionCost(item: NpcStockEntry, shop: RealmNpcView): number | null;
  hireStats(mercName: number, seed: number): Partial<HireStats> | null;
  /** Whether the hero may leave for this level now. */
  mayEnter(level: number): boolean;
  /** The server has refused a deal: by the id of the item, or of the hireling's name. */
  onRefusal(what: number): void;
  /** The player has chosen this window. */
  onWindow(window: "shop" | "hire"): void;
  /** The player asks this person to identify all that he has. */
  onIdentify(): void;
}

interface Conversation extends RealmNpcView {
  readonly messages: readonly NpcMessage[];
  /** The speech was chosen in the Talk box: it returns there, and the server is not told of it. */
  readonly afterTopic: boolean;
  /** What was bought, sold, repaired or hired, and waits for its result; 0 is the repair of everything. */
  readonly pending: readonly number[];
}

export interface ObjectLine {
  readonly guid: number;
  readonly stringId: number;
}

const UNKNOWN_HIRELING: HireStats = { name: "", level: null, life: null, def: null, cost: null, skill: "" };
const FRESH = { stock: [], offers: [], sellMode: false, repairMode: false, refusal: 0, pending: [] } as const;

export type RealmNpc = ReturnType<typeof createRealmNpc>;

/** What is assumed where an option is left out; the page gives them all. */
const DEFAULTS: Omit<RealmNpcOptions, "send"> = {
  isHeardAgain: () => false,
  classOf: () => -1,
  playerGuid: () => NOBODY,
  questDone: () => false,
  questBit: () => false,
  questName: () => "",
  expansion: () => true,
  resurrectLabel: () => null,
  resurrectIndex: () => -1,
  speechId: () => -1,
  transactionCost: () => null,
  hireStats: () => null,
  mayEnter: () => true,
  onRefusal() {},
  onWindow() {},
  onIdentify() {},
};

/** An operation that returns false has changed nothing and sent nothing. */
export function createRealmNpc(given: Pick<RealmNpcOptions, "send"> & Partial<RealmNpcOptions>) {
  const options: RealmNpcOptions = { ...DEFAULTS, ...given };
  const { send } = options;
  let open: Conversation | null = null;
  let objectLine: ObjectLine | null = null;
  let lastDeal: DealOutcome | null = null;
  /** Who has answered a click only after the player had ended their conversation, or spoken to somebody else. */
  const left = new Set<number>();
  /** Whom the hero has spoken to last. On a slow line, somebody before him may still have to answer. */
  let addressed: number | null = null;

  function change(fields: Partial<Conversation>): boolean {
    open &&= { ...open, ...fields };
    return open !== null;
  }

  function end(): boolean {
    if (!open) return false;
    const { guid } = open;
    open = null;
    send(npcPackets.chatEnd(guid));
    return true;
  }

  function begin(guid: number, lines: readonly NpcMessage[]): void {
    const classId = options.classOf(guid);
    const messages = lines.toSorted((a, b) => a.stringId - b.stringId);
    const speech = messages.filter(({ menu }) => menu === LINE_MENU.speech).map(({ stringId }) => stringId);
    const entries = npcMenuEntries(classId, options);
    if (!entries && speech.length === 0) return;
    const mode = speech.length > 0 ? "speech" : "menu";
    open = { ...FRESH, guid, classId, mode, messages, entries, speech, afterTopic: false, result: lastDeal };
    send(npcPackets.chatStart(guid));
    if (hasHirelings(classId)) send(npcPackets.request(NPC_REQUEST.hireList, guid, options.playerGuid()));
  }

  function receiveLines(packet: Uint8Array): void {
    const info = parseNpcInfo(packet);
    if (info?.unitType === UNIT_TYPE.object) receiveObjectLine(info.guid, info.messages[0]);
    else if (info) receiveAnswer(info.guid, info.messages);
  }

  function receiveObjectLine(guid: number, line: NpcMessage | undefined): void {
    if (!line || line.menu === LINE_MENU.hidden) return;
    const { stringId } = line;
    // An object may say more after one click.
    if (!options.isHeardAgain(`object ${guid} ${stringId}`)) objectLine = { guid, stringId };
  }

  function receiveAnswer(guid: number, lines: readonly NpcMessage[]): void {
    const hasTurnedAway = addressed !== null && addressed !== guid;
    const isTooLate = hasTurnedAway || options.isHeardAgain(`person ${guid}`);
    const isOpen = open?.guid === guid;
    if (isTooLate && !isOpen) left.add(guid);
    else left.delete(guid);
    // One more click may have gone out as the first answer came. The menu can be shown anew, but not what follows it.
    if (!isTooLate && (!isOpen || open?.mode === "menu")) begin(guid, lines);
  }

  function keepDeal(deal: DealOutcome | null): void {
    lastDeal = deal;
    change({ result: deal });
  }

  function receiveResult({ result, guid, gold }: Omit<DealOutcome, "refusal">): void {
    keepDeal({ result, guid, gold, refusal: refusalString(result) });
    if (result > LAST_ACCEPTED_RESULT) options.onRefusal(guid);
    if (!open) return;
    const wasAwaited = open.pending.length > 0;
    const pending = open.pending.toSpliced(Math.max(0, open.pending.indexOf(guid)), 1);
    if (open.mode === "hire") {
      if (wasAwaited && hireRefusalString(result)) change({ pending, refusal: hireRefusalString(result) });
      else if (wasAwaited || result <= LAST_ACCEPTED_RESULT) end();
    } else if (wasAwaited) change({ pending, refusal: refusalString(result) || open.refusal });
  }

  function receiveStock(action: number, guid: number, bits: Uint8Array): void {
    if (!open) return;
    const { stock } = open;
    if (action === ITEM_ACTION.emptyShop) change({ stock: stock.filter((item) => item.guid !== guid) });
    const head = action === ITEM_ACTION.stockShop ? decodeItemHeader(bits) : null;
    if (!head) return;
    const { code, quality, page: tab, mode, x, y } = head;
    const entry = { guid, bits, code, quality, tab, mode, x, y };
    const index = stock.findIndex((item) => item.guid === guid);
    change({ stock: index < 0 ? [...stock, entry] : stock.with(index, entry) });
  }

  function receiveOffer(mercName: number, seed: number): void {
    if (!open) return;
    change({ offers: [...open.offers, { mercName, seed, ...UNKNOWN_HIRELING, ...options.hireStats(mercName, seed) }] });
  }

  const handle = packetDispatcher(
    [SERVER_PACKETS.speech.opcode, receiveLines],
    onPacket(SERVER_PACKETS.deal, receiveResult),
    onPacket(SERVER_PACKETS.item, ({ action, guid, bits }) => receiveStock(action, guid, bits)),
    onOpcode(SERVER_PACKETS.hireListBegins, () => change({ offers: [] })),
    onPacket(SERVER_PACKETS.hireOffer, ({ name, seed }) => receiveOffer(name, seed)),
  );

  function dismissSpeech(): boolean {
    if (open?.mode !== "speech") return false;
    const { guid, entries, afterTopic } = open;
    const [spoken, ...speech] = open.speech;
    if (!afterTopic) send(npcPackets.messageDone(guid, spoken!));
    if (speech.length > 0) return change({ speech });
    return entries ? change({ speech, mode: afterTopic ? "talk" : "menu" }) : end();
  }

  const speak = (speech: readonly number[]) => change({ mode: "speech", speech, afterTopic: true });

  function choose({ action, stringId }: NpcMenuEntry): boolean {
    if (open?.mode !== "menu" && open?.mode !== "talk") return false;
    const { guid, classId, messages } = open;
    // Another choice calls a journey off.
    change({ goal: action === "other" ? ROADS[classId]?.level : undefined });
    switch (action) {
      case "talk":
        return change({ mode: "talk", entries: talkEntries(messages, options.questName) });
      case "topic":
        // The topic's own line, then each of the person's other lines once.
        return speak([...new Set([stringId, ...messages.map((message) => message.stringId)])]);
      case "intro":
      case "gossip": {
        const line = talkSpeechId(action, { stringId, retail: options.speechId(action, classId) });
        return line === null || speak([line]);
      }
      case "trade":
      case "gamble":
        send(npcPackets.request(NPC_REQUEST[action], guid, 0));
        change({ mode: action });
        options.onWindow("shop");
        return true;
      case "hire":
        change({ mode: "hire" });
        options.onWindow("hire");
        return true;
      case "resurrect":
        send(npcPackets.resurrectMerc(guid));
        return end();
      case "identify":
        options.onIdentify();
        send(npcPackets.identifyAll(guid));
        return end();
      case "cancel":
        return end();
      case "other":
        return open.goal !== undefined && setOut();
      default:
        return false;
    }
  }

  /** Begins the chosen journey, if there is one, as soon as the hero may leave. */
  function setOut(): true {
    if (open?.goal !== undefined && options.mayEnter(open.goal)) {
      const { guid, goal } = open;
      end();
      send(npcPackets.request(NPC_REQUEST.travel, guid, goal));
    }
    return true;
  }

  function deal(allowed: boolean, what: number, packet: (person: number) => Uint8Array): boolean {
    if (!open || !allowed) return false;
    change({ pending: [...open.pending, what] });
    send(packet(open.guid));
    return true;
  }

  /** The hero's own item is dealt with once, however often it is clicked before the result comes. */
  const mayDealWith = (own: number) => isShop(open) && !open?.pending.includes(own);

  const stocked = (item: number) => open?.stock.find(({ guid }) => guid === item);

  function priceOf(item: number): number | null {
    const entry = stocked(item);
    return open && entry ? options.transactionCost(entry, open) : null;
  }

  return {
    handle,
    feed(bytes: Uint8Array, sizeOf: PacketSizer): void {
      for (const packet of cutPackets(bytes, sizeOf).packets) handle(packet.bytes);
    },
    /** The hero has addressed this person, which ends a conversation with anybody else. */
    talkSent(guid: number): boolean {
      addressed = guid;
      // The quest record of his new answer may come before his lines.
      left.delete(guid);
      return open?.guid !== guid && end();
    },
    hasLeft: (guid: number): boolean => left.has(guid),
    view: (): RealmNpcView | null => open,
    dismissSpeech,
    choose,
    setOut,
    end,
    priceOf,
    buy(item: number, multi = false): boolean {
      const entry = stocked(item);
      if (!entry) return false;
      const flags = { gamble: open?.mode === "gamble", multi };
      return deal(isShop(open), item, (person) => npcPackets.buy(person, item, entry.mode, priceOf(item) ?? 0, flags));
    },
    sell: (item: number, mode?: number, cost?: number) =>
      deal(mayDealWith(item), item, (person) => npcPackets.sell(person, item, mode, cost)),
    repair: (item: number, mode?: number, durability?: number) =>
      deal(mayDealWith(item), item, (person) => npcPackets.repair(person, item, mode, durability)),
    repairAll: () => deal(isShop(open), 0, npcPackets.repairAll),
    hire: (mercName: number) =>
      deal(open?.mode === "hire" && open.pending.length === 0, mercName, (person) => npcPackets.hire(person, mercName)),
    setSellMode: (on: boolean) => change(on ? { sellMode: true, repairMode: false } : { sellMode: false }),
    setRepairMode: (on: boolean) => change(on ? { sellMode: false, repairMode: true } : { repairMode: false }),
    dismissRefusal(): boolean {
      if (!open?.refusal) return false;
      return open.mode === "hire" ? end() : change({ refusal: 0, sellMode: false, repairMode: false });
    },
    /** The page has no button for it. */
    identifyGambled(item: number): true {
      send(npcPackets.identifyGambled(item));
      return true;
    },
    /** Returns the last deal, once. The page has no use for it. */
    takeResult(): DealOutcome | null {
      const taken = lastDeal;
      keepDeal(null);
      return taken;
    },
    /** Returns the line that an object has spoken, once. */
    takeObjectSpeech(): ObjectLine | null {
      const line = objectLine;
      objectLine = null;
      return line;
    },
    objectSpeechDone: (guid: number, stringId: number) => void send(npcPackets.messageDone(guid, stringId)),
  };
}
