// Changes a named style: all cells that follow it look so, too, but for what they have of their own.
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { changeParts } from '#xlsx/edit/markup/edit-markup.ts';
import { followStylesheet } from '#xlsx/edit/workbook/change-theme.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { StylePatch } from '#xlsx/model/style.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { FormatWriter } from '#xlsx/package/write-formats.ts';
import { type NamedStyle, namedStyles } from '#xlsx/read/styles/named-styles.ts';
import { assertFreeStyleName, namedStylePatch, type StyleParts } from './cell-style.ts';
import { definedPatch } from './style-definition.ts';

/** `format` is the index of the cell's format. Call it within a step. */
export const updateStyle = (editor: WorkbookEditor, name: string, format: number): void =>
  restyle(editor, name, (writer, { place }) => writer.redefine(place, format));

/** What a style is from now on; what isn't named stays. */
export interface StyleChange {
  readonly name?: string | undefined;
  readonly look?: StylePatch | undefined;
  readonly includes?: Partial<StyleParts> | undefined;
}

/**
 * Runs through `restyle`, so the cells that follow the style get the new look and name in the same
 * go. With an empty change the style keeps its name, its look and the parts it includes.
 */
export function changeStyle(
  editor: WorkbookEditor,
  name: string,
  { name: wanted, look = {}, includes }: StyleChange,
): void {
  const isRenamed = wanted !== undefined && wanted !== name;
  // A rename that changes only the case, such as “total” to “Total”, skips this test, but still
  // counts as a rename below.
  if (isRenamed && wanted.toLowerCase() !== name.toLowerCase()) assertFreeStyleName(editor.book, wanted);
  restyle(editor, name, (writer, style) => {
    if (isRenamed && style.builtinId !== undefined)
      throw new UserFacingError(tr('This style keeps its name. Duplicate it to have one of your own.'));
    // The parts that the style includes now are the base, and `includes` overrides just those it
    // lists.
    const parts = { ...definedPatch(style).cellStyle!.defines, ...includes };
    writer.changeStyle(style.place, look, parts);
    // The new name can be written here because `restyle` finds the style again by its place, not
    // by its name.
    if (isRenamed) writer.renameStyle(style.place, wanted);
  });
}

/** Its cells go back to Normal, but for what they have of their own. */
export function deleteStyle(editor: WorkbookEditor, name: string): void {
  const defined = namedStylePatch(editor.book, name);
  // Tested by the built-in id and not by the name that was passed in.
  if (defined.cellStyle!.builtinId === 0)
    throw new UserFacingError(tr('The style “Normal” can’t be deleted: all cells begin with it.'));
  // Must come before the removal: `restyle` compares the style before and after, so it has to
  // exist still. Cells thereby take the look of format 0 wherever they had the style's.
  restyle(editor, name, (writer, { place }) => writer.redefine(place, 0));
  // Looked up only now, as `restyle` may just have written a built-in style to the file. It throws
  // when there is none.
  const style = storedStyle(editor.book, defined)!;
  writeFormats(editor, writer => writer.removeStyle(style.place));
  const { cellStyle } = namedStylePatch(editor.book, 'Normal');
  // The looks were settled above. What is left is to point the cells from the removed style to
  // Normal.
  followStylesheet(editor, patch =>
    patch.cellStyle?.name === style.name ? { ...patch, cellStyle: cellStyle! } : patch,
  );
}

/**
 * Makes a new writer for each call, from the book as it is then, so a later call builds on what an
 * earlier one wrote.
 */
const writeFormats = (editor: WorkbookEditor, change: (writer: FormatWriter) => void): void =>
  changeParts(editor, parts => change(new FormatWriter(parts, editor.book.part, editor.book.formats)));

/** Changes a style, and has its cells follow. */
function restyle(
  editor: WorkbookEditor,
  name: string,
  change: (writer: FormatWriter, style: NamedStyle) => void,
): void {
  const missing = namedStylePatch(editor.book, name);
  // A built-in style is in the file once it is used.
  if (!storedStyle(editor.book, missing)) writeFormats(editor, writer => writer.define(missing));
  const before = storedStyle(editor.book, missing);
  if (!before) throw new UserFacingError(tr('There is no style “{name}”.', { name }));
  writeFormats(editor, writer => change(writer, before));
  // The place identifies the style even when `change` renamed it. So `change` must not remove the
  // style, or nothing is found here.
  const after = namedStyles(editor.book).find(({ place }) => place === before.place)!;
  const [then, now] = [definedPatch(before), withParts(definedPatch(after), definedPatch(before))];
  // Followers are matched by the old name, since their patches still carry it. They get the new
  // `cellStyle` whole, which is how a rename reaches them.
  followStylesheet(editor, patch =>
    patch.cellStyle?.name === then.cellStyle!.name
      ? { ...followed(patch, then, now), cellStyle: now.cellStyle! }
      : patch,
  );
}

/**
 * The fields of one inner list make up one part, which a style has or lacks as a whole.
 */
const partFields: readonly (readonly (keyof StylePatch)[])[] = [
  ['numberFormat', 'numberFormatBuiltin'],
  ['font', 'fill', 'pattern', 'gradient', 'borders'],
  [
    'horizontal',
    'vertical',
    'wrap',
    'shrinkToFit',
    'indent',
    'textRotation',
    'readingOrder',
    'justifyLastLine',
  ],
  ['protection'],
];

/** Of what a style no longer says anything, its cells keep what it said. */
function withParts(now: StylePatch, then: StylePatch): StylePatch {
  // A part counts as dropped only when all its fields are undefined. If a style gives up its
  // number format “0%”, that is copied into `now`, so old and new agree and the cells keep it. If
  // it loses its fill but still has a font, the fill isn't restored.
  const kept = partFields
    .filter(fields => fields.every(field => now[field] === undefined))
    .flatMap(fields => fields.filter(field => field in then).map(field => [field, then[field]]));
  return { ...now, ...Object.fromEntries(kept) };
}

/**
 * Built-in styles are matched by id, the others by their exact name, case included.
 */
const storedStyle = (book: Workbook, { cellStyle }: StylePatch): NamedStyle | undefined =>
  namedStyles(book).find(({ name, builtinId }) =>
    cellStyle!.builtinId === undefined ? name === cellStyle!.name : builtinId === cellStyle!.builtinId,
  );

type Fields = Readonly<Record<string, unknown>>;

const isRecord = (value: unknown): value is Fields =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

/**
 * A cell takes over a field of such a group only if all fields of the group are as the old style
 * had them. A cell with a pattern of its own thus keeps its fill too.
 */
const joined: readonly (readonly string[])[] = [
  ['numberFormat', 'numberFormatBuiltin'],
  ['fill', 'pattern', 'gradient'],
];

/** Fields that say one thing. */
const together = (name: string): readonly string[] => joined.find(each => each.includes(name)) ?? [name];

/** What was as the style said is as it says now. */
function followed<Patch extends object>(patch: Patch, before: Patch, after: Patch): Patch {
  const [own, then, now] = [patch, before, after] as readonly [Fields, Fields, Fields];
  // Comparisons read `own`, never this copy, so a field changed early in the loop doesn't alter
  // the verdict on another of its group.
  const result: Record<string, unknown> = { ...own };
  // The keys of both are needed: a field that only the new style has is missing from the cell and
  // from the old style alike, which counts as equal, so the cell receives it.
  for (const name of Object.keys({ ...then, ...now })) {
    if (name === 'cellStyle') continue;
    const parts = [own[name], then[name], now[name]];
    const isGroup = name === 'font' || name === 'borders' || name === 'protection';
    // Goes field by field only if all three have the group. With a style font going from bold,
    // size 11 to plain, size 12, a bold cell of size 14 becomes plain and stays at 14. Otherwise
    // the group is compared as one value.
    if (isGroup && parts.every(isRecord)) {
      result[name] = followed(parts[0] as object, parts[1] as object, parts[2] as object);
    } else if (together(name).every(each => JSON.stringify(own[each]) === JSON.stringify(then[each]))) {
      // The key is removed, not set to undefined, so the cell says nothing of this field any more.
      if (now[name] === undefined) delete result[name];
      else result[name] = now[name];
    }
  }
  return result as Patch;
}
