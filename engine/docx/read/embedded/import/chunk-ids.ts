// Ids of embedded documents as the host's: each names the part that it comes from, so that none collide.

const NUM_ID = /^chunk:(.*):([^:]*)$/s;

export const altChunkNumId = (part: string, numId: string): string => `chunk:${part}:${numId}`;

/** The part and its own list id, for a list of an embedded document. */
export function altChunkNumIdParts(
  numId: string,
): { readonly target: string; readonly numId: string } | undefined {
  const found = NUM_ID.exec(numId);
  return found ? { target: found[1]!, numId: found[2]! } : undefined;
}

/** The id of a note or comment of an embedded document. It holds no slash, since addresses end in it. */
export const altChunkStoryId = (part: string, id: string): string => `${part.replaceAll('/', '.')}:${id}`;
