// The edits of pages and sections: breaks, paper, headers, and what lies behind the text.

import { namedAs } from '#core/checks/file-names.ts';
import { listOf, record } from '#core/checks/list-checks.ts';
import {
  all,
  must,
  nullOr,
  oneOf,
  optional,
  optionalBoolean,
  orNull,
  requireBoolean,
  requireNonNegative,
  requireNonNegativeInteger,
  requireNumber,
  requireObject,
  requirePositive,
  requireString,
  strictly,
  wholeNumberFrom,
} from '#core/checks/value-checks.ts';
import { namedColorPattern } from '#docx/edit/format/named-color.ts';
import { drawnLine } from '#docx/edit/format/paragraph-look.ts';
import { always, kind } from '#docx/edit/records/edit-kind.ts';
import { insertField } from '#docx/edit/references/fields/insert-field.ts';
import { tr } from '#types/tr.ts';
import { insertBreak, insertSectionBreak, type SectionBreak } from './breaks.ts';
import type { HeaderOrFooter } from './headers/edit-header.ts';
import { type HeaderBlock, headerBlocks, insertHeaderBlock } from './headers/header-blocks.ts';
import { differEvenPages } from './headers/header-setup.ts';
import { setHeaderText } from './headers/header-text.ts';
import { setWatermark } from './headers/watermark.ts';
import { type HyphenationOptions, setHyphenation } from './hyphenation.ts';
import { setPageColor } from './page-color.ts';
import { type PageSetup, setUpPages } from './page-setup.ts';

/** Text may reach into headers, but not over the sides of the paper. */
const length = optional(requireNumber);
/**
 * Unlike the top and bottom margins, these may not go below zero.
 */
const distance = optional(requireNonNegative);
const color = must(value => namedColorPattern.test(String(value)), 'must be a color such as #FFF2CC');
/**
 * The count has to be given. Without a gap, `setColumns` puts 36 points between columns; without a
 * separator, the line between them stays as it was.
 */
const columns = record({
  count: wholeNumberFrom(1, 45),
  gap: optional(requireNonNegative),
  separator: optionalBoolean,
});
/**
 * For `start` and `chapter`, leaving out and `null` differ: what is left out stays as the section
 * has it, while `null` removes it. So `{ start: null }` lets the count go on from the section
 * before and keeps the format.
 */
const numbering = record({
  format: optional(all(requireString, namedAs('NumberFormat'))),
  start: orNull(requireNonNegativeInteger),
  chapter: orNull(
    record({
      level: wholeNumberFrom(1, 9),
      separator: oneOf('hyphen', 'period', 'colon', 'emDash', 'enDash'),
    }),
  ),
});
/**
 * `as const` keeps the literal names, so that `oneOf` can check against the same list that tells
 * section breaks from the other two.
 */
const sectionBreaks = ['nextPage', 'continuous', 'evenPage', 'oddPage'] as const;

/**
 * The key is the name of an edit. `fields` checks its values, `step` gives it a label in the
 * user's language, and `command` turns the same values into a `WordCommand`, which changes nothing
 * until it is run with an edit. Limits that depend on the document can't be checked here and show
 * only in that run.
 */
export const sectionKinds = {
  insert_break: kind<{ readonly type: 'page' | 'column' | SectionBreak }>({
    fields: { type: oneOf('page', 'column', ...sectionBreaks) },
    step: ({ type }) =>
      type === 'page' ? tr('Page Break') : type === 'column' ? tr('Column Break') : tr('Section Break'),
    // Once page and column are ruled out, the type is narrowed to the section breaks, so a new
    // name in `sectionBreaks` goes to `insertSectionBreak` without a change here.
    command: ({ type }) =>
      type === 'page' || type === 'column' ? insertBreak(type) : insertSectionBreak(type),
    before: true,
    repeats: true,
    help: 'Begins a page, a column or a section with the paragraph.',
  }),
  set_up_pages: kind<PageSetup & { readonly sections?: readonly number[] }>({
    fields: {
      size: optional(record({ width: requirePositive, height: requirePositive })),
      orientation: optional(oneOf('portrait', 'landscape')),
      margins: optional(
        record({
          top: length,
          right: distance,
          bottom: length,
          left: distance,
          header: distance,
          footer: distance,
          gutter: distance,
        }),
      ),
      columns: optional(all(requireObject, strictly(columns))),
      titlePage: optionalBoolean,
      verticalAlign: optional(oneOf('top', 'center', 'both', 'bottom')),
      lineNumbers: orNull(oneOf('newPage', 'newSection', 'continuous')),
      lineStep: optional(wholeNumberFrom(1, 100)),
      numbering: optional(all(requireObject, strictly(numbering))),
      borders: orNull(all(requireObject, strictly(drawnLine))),
      sections: optional(listOf(requireNonNegativeInteger)),
    },
    step: () => tr('Page Setup'),
    // `sections` is split off because it says where, not what. Left out, it makes `setUpPages`
    // take the selected sections; an empty list sets up none. Margins that pass the checks above
    // can still fail in the run: 300 points left and right are 6000 twips each, and with the 720
    // kept for text that is 12720, more than the 12240 of letter paper, so a `UserFacingError` is
    // thrown.
    command: ({ sections, ...setup }) => setUpPages(setup, sections),
    repeats: true,
    help: 'Paper, margins and columns of the sections in which the paragraphs stand; lengths in points. “size” is such as { width: 595, height: 842 }, “margins” { left: 50 }, “columns” { count: 2 }, “numbering” { format: "lowerRoman", start: 1 }, “borders” { style: "single", width: 0.5, color: "#1F4E79" }.',
    // Sections named by index need no paragraph to find them; without them the selection decides.
    anywhere: ({ sections }) => sections !== undefined,
  }),
  set_header: kind<{ readonly side: HeaderOrFooter; readonly text: string }>({
    fields: { side: oneOf('header', 'footer'), text: requireString },
    step: ({ side }) => (side === 'header' ? tr('Header') : tr('Footer')),
    // Each line of the text becomes a paragraph. `Page {page} of {pages}` is split into the words
    // `Page `, a PAGE field, the word ` of ` and a NUMPAGES field. A watermark in the header is
    // kept.
    command: ({ side, text }) => setHeaderText(side, text),
    help: 'Writes the header or footer of all pages, in place of what stands there; {page} and {pages} stand for the number of the page and of all pages.',
    anywhere: always,
  }),
  /** In place of the paragraph of the open header or footer. */
  insert_header_block: kind<{ readonly block: HeaderBlock }>({
    fields: { block: oneOf(...headerBlocks) },
    step: () => tr('Ready-Made Header'),
    command: ({ block }) => insertHeaderBlock(block),
    // Nobody but the window has one open; set_header writes them for others.
    help: false,
  }),
  set_watermark: kind<{ readonly text: string | null }>({
    fields: { text: nullOr(requireString) },
    step: () => tr('Watermark'),
    // `setWatermark` knows removal by `undefined`, so `null` is turned into it. Removal goes
    // through the headers that exist, while a text first makes the ones that are missing.
    command: ({ text }) => setWatermark(text ?? undefined),
    help: 'Puts words such as DRAFT behind all pages, or takes them away.',
    anywhere: always,
  }),
  set_page_color: kind<{ readonly color: string | null }>({
    fields: { color: orNull(color) },
    step: () => tr('Page Color'),
    // Here too `undefined` means removal. It takes away both the background and the setting that
    // has it displayed.
    command: ({ color }) => setPageColor(color ?? undefined),
    anywhere: always,
    help: 'Colors the pages behind the text, as #rrggbb; null takes the color away.',
  }),
  set_hyphenation: kind<HyphenationOptions>({
    fields: {
      automatic: optionalBoolean,
      capitals: optionalBoolean,
      zone: optional(requireNonNegative),
      limit: optional(requireNonNegativeInteger),
    },
    step: () => tr('Hyphenation'),
    // Only the options that are given are written, so `{ zone: 18 }` stores 360 twips and leaves
    // the others alone. A `limit` of 0 removes the stored limit.
    command: options => setHyphenation(options),
    help: 'Divides words at the ends of lines, or not.',
    anywhere: always,
  }),
  differ_even_pages: kind<{ readonly on: boolean }>({
    fields: { on: requireBoolean },
    step: () => tr('Different Odd & Even Pages'),
    command: ({ on }) => differEvenPages(on),
    anywhere: always,
    help: 'Gives even pages headers and footers of their own, or no longer.',
  }),
  insert_page_number: kind({
    fields: {},
    step: () => tr('Page Number'),
    // PAGE is worked out where the field stands, so the number follows the paragraph when it moves
    // to another page.
    command: () => insertField('PAGE', '1'),
    before: true,
    repeats: true,
    help: 'Puts the number of its page before the text.',
  }),
};
