// What the new document says of itself as a whole.
import type { WordDocument } from '#legacy/word/read/word-document.ts';
import { around, listed, switched, valued } from '#legacy/word/write/markup/markup.ts';
import { noteNumbering } from '#legacy/word/write/markup/section-markup.ts';
import { separatorRefs } from '#legacy/word/write/notes.ts';

/** Rules of older programs for their layout: each one's bit, and whether it is told by its absence. */
const rules: readonly (readonly [name: string, bit: number, isInverse?: true])[] = [
  ['useSingleBorderforContiguousCells', 8],
  ['noTabHangInd', 0],
  ['noColumnBalance', 5],
  ['doNotExpandShiftReturn', 13, true],
  ['printColBlack', 4],
  ['showBreaksInFrames', 10],
  ['suppressTopSpacing', 7],
  ['suppressSpBfAfterPgBrk', 2],
  ['swapBordersFacingPages', 11],
  ['convMailMergeEsc', 6],
  ['wrapTrailSpaces', 3],
  ['noSpaceRaiseLower', 1],
];

/** What a new document says of the person's language and of the theme, which old ones know nothing of. */
const kept = /<w:(?:themeFontLang|clrSchemeMapping|decimalSymbol|listSeparator)\b[^>]*\/>/g;

/**
 * Over the settings of a new document. No program's way of laying out pages is named: without it, they end where they
 * did in the old file.
 */
export function settingsXml(doc: WordDocument, blank: string): string {
  const { settings } = doc;
  const on = (name: string, value: boolean | undefined) => (value ? switched(name, true) : '');
  const bits = settings?.compatibility ?? 0;
  const compat = rules.filter(([, bit, isInverse]) => ((bits >> bit) & 1) === (isInverse ? 0 : 1));
  return [
    listed('zoom', { percent: 100 }),
    on('mirrorMargins', settings?.mirrorMargins),
    on('gutterAtTop', settings?.gutterAtTop),
    on('trackRevisions', settings?.trackRevisions),
    settings?.isFormProtected ? listed('documentProtection', { edit: 'forms', enforcement: true }) : '',
    valued('defaultTabStop', settings?.defaultTab ?? 720),
    on('autoHyphenation', settings?.autoHyphenation),
    valued('consecutiveHyphenLimit', settings?.hyphensInARow || undefined),
    valued('hyphenationZone', settings?.hyphenationZone || undefined),
    settings?.autoHyphenation && !settings.hyphenateCaps ? switched('doNotHyphenateCaps', true) : '',
    on('evenAndOddHeaders', settings?.hasEvenHeaders),
    valued('characterSpacingControl', 'doNotCompress'),
    noteNumbering(settings?.notes ?? {}, {
      footnote: separatorRefs(doc, 'footnote'),
      endnote: separatorRefs(doc, 'endnote'),
    }),
    around('compat', compat.map(([rule]) => switched(rule, true)).join('')),
    ...(blank.match(kept) ?? []),
  ].join('');
}
