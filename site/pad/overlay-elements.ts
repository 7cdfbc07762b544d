/** The look of everything that the pad shows over the canvas, and how those elements are made. */

/**
 * Set on the canvas while the pad is in use, and not the mouse, which needs neither letters nor the buttons' names. What
 * a button has opened stays until a button closes it. The shell sets the canvas's own cursor style in every frame.
 */
export const PAD_IN_USE = "pad-in-use";

const STYLES = `
.${PAD_IN_USE} { cursor: none !important }
#game:not(.${PAD_IN_USE}) ~ :is(.pad-keys, .pad-hint) { display: none }
.pad-overlay { position: absolute; pointer-events: none; font-size: 16px; color: #e8d8a8; white-space: pre }
.pad-overlay[hidden] { display: none }
.pad-overlay canvas { filter: brightness(1.6) drop-shadow(1px 1px #000) }
.pad-ring { z-index: 10; width: 14px; height: 14px; translate: -50% -50%; border: 2px solid #fff; border-radius: 50%;
  box-shadow: 0 0 0 1px #000, inset 0 0 0 1px #000 }
.pad-cell { border: 1px solid #4a4a4a; background: #000000a6; box-shadow: inset 0 0 0 1px #000; text-align: center }
.pad-cell.on { border-color: #ffd24a; background: #8a6a1a; color: #fff }
.pad-keys { z-index: 20; display: flex; flex-direction: column; gap: 1px; background: #0009; color: #d8d8d8;
  line-height: 1.35 }
.pad-keys-row { display: grid; flex: 1; gap: 1px; min-height: 0 }
.pad-keys .pad-cell { display: flex; align-items: center; justify-content: center }
.pad-keys-hint { padding: 2px; background: #000000a6; font-size: 11px; text-align: center }
.pad-hint { z-index: 30; left: 50%; bottom: 18%; translate: -50%; padding: 2px 10px; background: #0000008c }
.pad-wheel { z-index: 30; inset: 0; background: radial-gradient(42% 48%, #000000b3 55%, #0000) }
.pad-wheel > * { position: absolute; translate: -50% -50%; width: max-content; padding: 4px 10px }
.pad-wheel .pad-cell:not(.on) { background: #000000b3 }
.pad-wheel-title { left: 50%; top: 50% }
.pad-strip, .pad-settings { left: 50%; width: max-content; max-width: 100%; border: 1px solid #4a4a4a;
  box-shadow: 0 0 0 1px #000, 0 4px 18px #000 }
.pad-strip { z-index: 30; top: 20%; translate: -50%; padding: 6px 12px; background: #000c }
.pad-settings { z-index: 40; top: 50%; translate: -50% -50%; padding: 18px 26px; border-color: #8a6a1a;
  background: #000000e6 }
`;

export function installOverlayStyles(): void {
  document.head.append(Object.assign(document.createElement("style"), { textContent: STYLES }));
}

export const addElement = (parent: HTMLElement, className: string): HTMLElement =>
  parent.appendChild(Object.assign(document.createElement("div"), { className }));

/** Adds a hidden element that lies over the canvas and lets the pointer through. */
export const addOverlay = (viewport: HTMLElement, className: string): HTMLElement =>
  Object.assign(addElement(viewport, `pad-overlay ${className}`), { hidden: true });
