/** Deletes a character and lists the store again, since the player chooses from that listing next. */
import type { SavedCharacter, SaveStore } from "./save-store.ts";

/** After "refresh-failed" the character is gone all the same. */
export type DeleteResult =
  | { readonly status: "deleted"; readonly characters: readonly SavedCharacter[] }
  | { readonly status: "delete-failed" | "refresh-failed"; readonly error: string };

/** Never rejects. */
export async function deleteAndRefreshCharacter(
  store: Pick<SaveStore, "remove" | "list">,
  name: string,
): Promise<DeleteResult> {
  try {
    await store.remove(name);
  } catch (cause) {
    return { status: "delete-failed", error: `delete ${name}: ${cause}` };
  }
  try {
    return { status: "deleted", characters: await store.list() };
  } catch (cause) {
    return { status: "refresh-failed", error: `delete ${name} succeeded, but refreshing characters failed: ${cause}` };
  }
}
