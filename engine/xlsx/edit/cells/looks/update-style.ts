// Gives a named style the look of a cell: all cells that follow it look so, too, but for what they have of their own.
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { changeParts } from '#xlsx/edit/markup/edit-markup.ts';
import { followStylesheet } from '#xlsx/edit/workbook/change-theme.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { StylePatch } from '#xlsx/model/style.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { FormatWriter } from '#xlsx/package/write-formats.ts';
import { type NamedStyle, namedStyles } from '#xlsx/read/styles/named-styles.ts';
import { namedStylePatch } from './cell-style.ts';
import { definedPatch } from './style-definition.ts';

/** `format` is the index of the cell's format. Call it within a step. */
export function updateStyle(editor: WorkbookEditor, name: string, format: number): void {
  const { part, formats } = editor.book;
  const write = (change: (writer: FormatWriter) => void) =>
    changeParts(editor, parts => change(new FormatWriter(parts, part, formats)));
  const missing = namedStylePatch(editor.book, name);
  // A built-in style is in the file once it is used.
  if (!storedStyle(editor.book, missing)) write(writer => writer.define(missing));
  const before = storedStyle(editor.book, missing);
  if (!before) throw new UserFacingError(tr('There is no style “{name}”.', { name }));
  write(writer => writer.redefine(before.place, format));
  const after = storedStyle(editor.book, missing)!;
  const [then, now] = [definedPatch(before), definedPatch(after)];
  followStylesheet(editor, patch =>
    patch.cellStyle?.name === then.cellStyle!.name ? followed(patch, then, now) : patch,
  );
}

const storedStyle = (book: Workbook, { cellStyle }: StylePatch): NamedStyle | undefined =>
  namedStyles(book).find(({ name, builtinId }) =>
    cellStyle!.builtinId === undefined ? name === cellStyle!.name : builtinId === cellStyle!.builtinId,
  );

type Fields = Readonly<Record<string, unknown>>;

const isRecord = (value: unknown): value is Fields =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

/** What was as the style said is as it says now. */
function followed<Patch extends object>(patch: Patch, before: Patch, after: Patch): Patch {
  const [own, then, now] = [patch, before, after] as readonly [Fields, Fields, Fields];
  const result: Record<string, unknown> = { ...own };
  for (const name of Object.keys({ ...then, ...now })) {
    if (name === 'cellStyle') continue;
    const parts = [own[name], then[name], now[name]];
    const isGroup = name === 'font' || name === 'borders' || name === 'protection';
    if (isGroup && parts.every(isRecord)) {
      result[name] = followed(parts[0] as object, parts[1] as object, parts[2] as object);
    } else if (JSON.stringify(own[name]) === JSON.stringify(then[name])) {
      if (now[name] === undefined) delete result[name];
      else result[name] = now[name];
    }
  }
  return result as Patch;
}
