/** What the last game frame drew, and the renderers that drew it. */

import { createCanvas } from "../../drawing/frame-canvas.ts";
import { UNIT_TYPE } from "../../engine/values.ts";
import { FULL_LIFE, hoverLife } from "../../hud/hover-lifebar.ts";
import { chromeMissing } from "../game/chrome-builders.ts";
import { sessionHp } from "../picking/hover-names.ts";
import { engineOf, gameText, type Shell } from "../state/shell.ts";
import type { ObjectDraw, UnitDraw } from "../state/slices/frame-state.ts";
import { selectedPlayerSource } from "../world/hero-source.ts";
import { drawHoverLabel } from "../world/hover-plate.ts";

export const frameProbes = (shell: Shell) => ({
  read: {
    hoverFontReady: () => shell.display.hoverFont !== null,
    hoverEvidence: () => structuredClone(shell.frame.hoverEvidence),
    cursorItemEvidence: () => structuredClone(shell.frame.pointerDraw?.item ?? null),
    gameCursorEvidence: () => structuredClone(shell.frame.pointerDraw?.game ?? null),
    gameCursorAssets: () => structuredClone(shell.chrome.gameCursor?.assets ?? null),
    playerRenderSource() {
      const { source, guid = null, classId = null, x, y, reassignments = 0, renderState } = selectedPlayerSource(shell);
      return { source, guid, classId, x, y, reassignments, mode: renderState?.mode ?? null };
    },
    playerRenderError: () => shell.frame.playerRenderError,
    unitDrawEvidence: () => shell.frame.unitDrawEvidence.map(unitRow),
    objectDrawEvidence: () => shell.frame.objectDrawEvidence.map(objectRow),
    missileEvidence: () => [...shell.frame.missileEvidence],
    heroFx: () =>
      shell.frame.heroFx.map((fx) => `${fx.kind}:${fx.kind === "missile" ? fx.classId : fx.file}@${fx.age}`),
    corpseEvidence: () => shell.frame.corpseEvidence && { ...shell.frame.corpseEvidence },
    weatherEvidence() {
      const weather = shell.chrome.weatherRenderer;
      const { lines = [], streakError = null, ...ripplePass } = shell.frame.weatherEvidence;
      const cycle =
        weather && ripplePass.rain > 0 ? { ...weather.cycle.state, intensity: weather.cycle.intensity } : null;
      return {
        ...ripplePass,
        errors: weather?.errors ?? [],
        ripples: weather?.ripples ?? [],
        lines,
        streakError,
        cycle,
      };
    },
    playerRenderer: () => shell.chrome.playerRenderer,
    monsterRenderer: () => shell.chrome.monsterRenderer,
    objectRenderer: () => shell.chrome.objectRenderer,
    itemRenderer: () => shell.chrome.itemRenderer,
    weatherRenderer: () => shell.chrome.weatherRenderer,
    hoverGlyphPainting: () => shell.chrome.hoverGlyphPainting,
  },
  write: {
    hoverGlyphPainting(on: boolean) {
      shell.chrome.hoverGlyphPainting = on;
    },
  },
  chromeMissing: () => chromeMissing(shell),
  hoverPlateFor: (classId: number, npc = false, screenAnchor: ScreenAnchor | null = null, id = 0) =>
    structuredClone(hoverPlateFor(shell, classId, npc, screenAnchor, id)),
});

const NO_BODY = {
  token: null,
  frame: null,
  frames: null,
  direction: null,
  directions: null,
  engineDirection: null,
  cofDirection: null,
  componentDirections: null,
  drawnComponents: null,
  animBox: null,
};

const unitRow = ({ animation, body, ...unit }: UnitDraw) => ({
  ...(body ?? NO_BODY),
  ...unit,
  drawMode: body?.mode ?? null,
  code: animation?.code ?? null,
  mode: animation?.mode ?? null,
  drawn: body !== null,
  dot: animation === null,
});

const objectRow = ({ object: { id, classId, token }, body, highlight, x, y }: ObjectDraw) => ({
  ...body,
  id,
  classId,
  token,
  drawMode: highlight ? 7 : 5,
  x,
  y,
});

interface ScreenAnchor {
  readonly x: number;
  readonly y: number;
}

/** Draws the plate that a monster of this class would get, on a canvas of its own. */
function hoverPlateFor(shell: Shell, classId: number, npc: boolean, anchor: ScreenAnchor | null, id: number) {
  const { x = Number.NaN, y = Number.NaN } = anchor ?? {};
  if (npc && !Number.isFinite(x + y)) throw new Error("NPC hover plate fixtures require an explicit screen anchor");
  const { canvas, document } = shell.page;
  const { context: ctx } = createCanvas(document, canvas.width, canvas.height);
  const label = gameText(shell, engineOf(shell).call("q9_monster_name_str", classId));
  const life = id === 0 ? FULL_LIFE : hoverLife({ type: UNIT_TYPE.monster, mode: 1, ...sessionHp(shell, id) });
  const atAnchor = (): [number, number] => [x, y];
  const target = { kind: "unit", id: 0, classId, label, x: 0, y: 0, npc, life } as const;
  return drawHoverLabel(shell, { ctx, proj: atAnchor, projStatic: atAnchor }, target);
}
