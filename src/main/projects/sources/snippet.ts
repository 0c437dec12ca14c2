// A line of text around what was found in it.
import { folded } from '#main/projects/chats/search-score.ts';

export function snippet(text: string, term: string, width = 220): string {
  const flat = text.replace(/\s+/g, ' ').trim();
  const found = folded(flat).indexOf(term);
  if (flat.length <= width || found < 0) return flat.length > width ? `${flat.slice(0, width)}…` : flat;
  // A third of the width goes before the match: found at 300 with width 220, the excerpt runs from
  // 227 to 447. `term` must already be folded.
  const start = Math.max(0, found - Math.floor(width / 3));
  const end = start + width;
  return `${start > 0 ? '…' : ''}${flat.slice(start, end)}${end < flat.length ? '…' : ''}`;
}
