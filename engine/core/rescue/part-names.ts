// What a part of a document's file holds, in the words of the person who misses it.
import { tr } from '#types/tr.ts';

/** By what the part's name holds; the first that fits. */
const names: readonly (readonly [RegExp, () => string])[] = [
  [/\.rels$|content_types/i, () => tr('links between its parts')],
  [/\/media\//i, () => tr('pictures, films or sounds')],
  [/\/(?:embeddings|activeX|ctrlProps)\//i, () => tr('embedded objects')],
  [/\/slides\//i, () => tr('slides')],
  [/slideLayout/i, () => tr('slide layouts')],
  [/slideMaster/i, () => tr('slide masters')],
  [/styles/i, () => tr('styles')],
  [/theme/i, () => tr('the theme')],
  [/numbering/i, () => tr('lists')],
  [/header/i, () => tr('headers')],
  [/footer/i, () => tr('footers')],
  [/footnotes|endnotes|notesSlides/i, () => tr('notes')],
  [/comment/i, () => tr('comments')],
  [/font/i, () => tr('the list of fonts')],
  [/settings/i, () => tr('settings')],
  [/sharedstrings/i, () => tr('texts of cells')],
  [/sheets\//i, () => tr('a sheet')],
  [/pivot/i, () => tr('PivotTables')],
  [/externalLinks|connections/i, () => tr('links to other files')],
  [/table/i, () => tr('tables')],
  [/chart/i, () => tr('charts')],
  [/drawing|diagram/i, () => tr('drawings')],
  [/vbaProject/i, () => tr('macros')],
];

/** Each kind of thing once. */
export const inWords = (parts: Iterable<string>): string =>
  [
    ...new Set(
      Array.from(parts, part => names.find(([pattern]) => pattern.test(part))?.[1]() ?? tr('other data')),
    ),
  ].join(', ');
