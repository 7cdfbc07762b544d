/** The two lists of the developer's bar. Choosing a world or a class replaces the running game. */
import { DEFAULT_SESSION_FIXTURES, type SessionFixture } from "../../engine/session-fixtures.ts";
import { syncAreaMusic } from "../audio/area-music.ts";
import type { Shell } from "../state/shell.ts";
import type { Session } from "../state/slices/game-state.ts";
import { loadSessionTerrain } from "../world/terrain.ts";
import { swapLocalSession } from "./session-swap.ts";

const fixtureLabel = ({ label, act0, level }: SessionFixture) => label ?? `Act ${act0 + 1} · Level ${level}`;

/** Shows the list of worlds at its first choice, but only under the switch `play`. */
export function installFixtureSelect(shell: Shell): void {
  const { automation } = shell;
  if (!shell.playMode) return;
  automation.worldSelect ??= addWorldSelect(shell);
  automation.worldSelect.selectedIndex = 0;
}

function addWorldSelect(shell: Shell): HTMLSelectElement {
  const { page } = shell;
  const select = Object.assign(page.document.createElement("select"), { id: "act-select" });
  select.append(...DEFAULT_SESSION_FIXTURES.map((fixture, i) => new Option(fixtureLabel(fixture), String(i))));
  select.addEventListener("change", () => resetFixtureFromSelect(shell, select));
  const label = Object.assign(page.document.createElement("label"), { id: "act-select-label" });
  label.append("World ", select);
  page.status.parentElement?.append(label);
  return select;
}

const withSelectedClass = (shell: Shell, fixture: SessionFixture) => (session: Session) =>
  session.create(fixture, Number(shell.page.classSelect.value));

function resetFixtureFromSelect(shell: Shell, select: HTMLSelectElement): void {
  const fixture = DEFAULT_SESSION_FIXTURES[select.selectedIndex];
  if (!fixture) return;
  void swapLocalSession(shell, {
    create: withSelectedClass(shell, fixture),
    error: `unable to create Act ${fixture.act0 + 1} session`,
    swapped() {
      shell.game.currentFixture = fixture;
      syncAreaMusic(shell, fixture.level, { force: true });
      if (shell.terrain.enabled) loadSessionTerrain(shell, fixture.act0);
    },
  });
}

export function listenToClassSelect(shell: Shell): void {
  shell.page.classSelect.addEventListener("change", () => {
    const { currentFixture } = shell.game;
    if (!currentFixture) return;
    void swapLocalSession(shell, {
      create: withSelectedClass(shell, currentFixture),
      error: "unable to create character session",
      swapped() {
        shell.frame.playerRenderError = "";
      },
    });
  });
}
