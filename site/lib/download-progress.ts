/** Progress of a download whose body somebody else reads. */

/** Reports the size of each piece of the body as it arrives. Call it before the body is read. */
export async function watchProgress(response: Response, onProgress: (bytes: number) => void): Promise<void> {
  try {
    const reader = response.clone().body?.getReader();
    for (let piece = await reader?.read(); piece?.value; piece = await reader?.read()) onProgress(piece.value.length);
  } catch {
    // The body's real reader gets the same error.
  }
}
