/** The rule of Save and Exit: the game is left only after the store has confirmed the write. */

/** Resolves false, without calling `exit`, when `persist` rejects or resolves with nothing. */
export async function saveBeforeExit<Saved>(
  persist: () => Promise<Saved | null | false>,
  exit: (saved: Saved) => unknown,
): Promise<boolean> {
  const saved = await persist().catch(() => null);
  if (!saved) return false;
  await exit(saved);
  return true;
}
