// The title of a chat until it gets a better one.
import { withoutDocument } from '#shared/chat/document-line.ts';

const mostWords = 8;
const mostLetters = 60;

export function clipWords(text: string, words = mostWords): string {
  const all = text.split(/\s+/).filter(Boolean);
  const clipped = all.slice(0, words).join(' ');
  const short = clipped.length > mostLetters ? clipped.slice(0, mostLetters).trimEnd() : clipped;
  return short.length < all.join(' ').length ? `${short}…` : short;
}

/** Scripts of automated checks are no words. */
export const firstWords = (message: string): string =>
  clipWords(withoutDocument(message).replace(/\[fake-tools\].*?\[\/fake-tools\]/s, ''));
