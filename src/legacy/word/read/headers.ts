// Headers and footers, and the lines above notes: all lie one after another in a story of their own.
import { u32 } from '#legacy/shared/bytes.ts';

/** In the order in which a section keeps them. */
export const headerKinds = [
  { element: 'header', type: 'even' },
  { element: 'header', type: 'default' },
  { element: 'footer', type: 'even' },
  { element: 'footer', type: 'default' },
  { element: 'header', type: 'first' },
  { element: 'footer', type: 'first' },
] as const;

/** In the order in which the document keeps them. */
export const separatorKinds = [
  { note: 'footnote', type: 'separator' },
  { note: 'footnote', type: 'continuationSeparator' },
  { note: 'footnote', type: 'continuationNotice' },
  { note: 'endnote', type: 'separator' },
  { note: 'endnote', type: 'continuationSeparator' },
  { note: 'endnote', type: 'continuationNotice' },
] as const;

/** Text without the paragraph that closes it off from the next one. */
export interface HeaderStory {
  readonly start: number;
  readonly end: number;
}

export interface HeaderStories {
  /** By `separatorKinds`; nothing for one that is as usual. */
  readonly separators: readonly (HeaderStory | undefined)[];
  /** For each section, by `headerKinds`; nothing for one that goes on from the section before. */
  readonly sections: readonly (readonly (HeaderStory | undefined)[])[];
}

/**
 * `kinds` tells for old files which of the six stories the document and each section have, bit by bit; the newer ones
 * have all, and empty ones stand for none.
 */
export function readHeaderStories(
  plc: Uint8Array,
  base: number,
  sectionCount: number,
  kinds: { readonly document: number; readonly sections: readonly number[] } | undefined,
): HeaderStories {
  const count = Math.max(0, Math.floor(plc.length / 4) - 1);
  let next = 0;
  const six = (present: number) =>
    Array.from({ length: 6 }, (_, kind) => {
      if (((present >> kind) & 1) === 0 || next >= count) return undefined;
      const [start, end] = [u32(plc, next * 4), u32(plc, next * 4 + 4)];
      next++;
      return end > start ? { start: base + start, end: base + end - 1 } : undefined;
    });
  return {
    separators: six(kinds?.document ?? 63),
    sections: Array.from({ length: sectionCount }, (_, index) => six(kinds?.sections[index] ?? 63)),
  };
}
