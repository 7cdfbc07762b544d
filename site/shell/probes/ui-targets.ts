/** The shape of `uiTargets()`: a canvas point for every control of the current screen. A group is absent unless it is up. */
import type { Point, TargetMap } from "../../lib/scene.ts";
import type { SliderPoints } from "../../panels/menu/sound-and-video-pages.ts";
import type { DialogName } from "../panels/dialogs.ts";
import type { Shell } from "../state/shell.ts";

type PlainGroup =
  | ("title" | "titleGateways" | "titleOverlay" | "cinematics" | "otherMultiplayer" | "credits")
  | ("skarLogin" | "skarLobby")
  | ("party" | "tradeRequest" | "trade" | "tradeGrid")
  | ("gameMenu" | "help" | "messageLog" | "waypoint" | "quest" | "hireling")
  | ("character" | "characterButtons" | "skills" | "skillTreeButtons")
  | ("speech" | "npcMenu" | "npcHire" | "shopTabs" | "shopButtons" | "repairConfirm")
  | ("inventoryGrid" | "inventorySlots" | "stashGrid" | "stashGold" | "stashButtons" | "cubeGrid" | "cubeButtons");

type SelectButton =
  | ("play" | "create" | "exit")
  | ("OK" | "CREATE NEW CHARACTER" | "EXIT" | "DELETE CHARACTER" | "CONVERT TO EXPANSION")
  | ("DELETE_YES" | "DELETE_NO");

export interface UiTargets extends Readonly<Partial<Record<PlainGroup, TargetMap>>> {
  readonly screen: Shell["screen"];
  /** It has every click; the controls of what lies under it are reported too. */
  readonly dialog?: DialogName;
  readonly create?: {
    readonly classes: TargetMap;
    readonly checkboxes: TargetMap;
    readonly ok: Point;
    readonly exit: Point;
    readonly name: readonly [x: number, y: number, width: number, height: number];
    readonly popup?: TargetMap;
  };
  readonly select?: Readonly<Record<"characters" | "rows", TargetMap> & Partial<Record<SelectButton, Point>>>;
  /** By item id. */
  readonly shop?: Readonly<Record<string, { readonly at: Point; readonly code: string; readonly cost: number }>>;
  /** `skills` has the icons of the open popup. */
  readonly skillSelect?: { readonly left: Point; readonly right: Point; readonly skills: TargetMap };
  readonly belt?: readonly Point[];
  /** Those among the rows of `gameMenu`. */
  readonly sliders?: Readonly<Record<string, SliderPoints>>;
}
