// New content controls: around the selected text, or with a prompt at the caret.
import { setChild } from '#core/lossless/child-order.ts';
import { create, creator, opened } from '#core/lossless/edit.ts';
import { first, walk } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { youngerPrefix } from '#core/lossless/younger-prefix.ts';
import { isCaret } from '#docx/edit/document/positions.ts';
import { pictureRun } from '#docx/edit/objects/pictures/new-picture.ts';
import { listFont } from '#docx/edit/parts/font-table.ts';
import { fieldDatePicture } from '#docx/edit/references/fields/date-language.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { lineWidthAt } from '#docx/edit/tables/grid/text-width.ts';
import { flattenInline, positioned } from '#docx/edit/text/inline-items.ts';
import { rebuildInline, splitItems } from '#docx/edit/text/rebuild-inline.ts';
import { showPrompt } from '#docx/edit/typing/placeholders.ts';
import { replaceWith } from '#docx/edit/typing/replace-selection.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import type { ControlKind } from './controls.ts';
import { placeholderPicture } from './picture-control.ts';

/**
 * Builds content controls as `sdt` elements and puts them into the document. Text and a lone
 * selected picture are wrapped where they stand by `surroundSelection`; otherwise `newControl`
 * makes an empty shell, which is filled with a box, a grey square or a prompt and then written
 * over the selected range. Both ways rely on `sdtPr` being the first child and `sdtContent` the
 * last.
 */
const PROMPTS: Readonly<Partial<Record<ControlKind, string>>> = {
  date: tr('Click or tap to enter a date.'),
  dropDown: tr('Choose an item.'),
  comboBox: tr('Choose an item.'),
};

/** Selected text comes into a control for text; other kinds take its place. Dates are written as in `language`. */
export const insertControl =
  (kind: ControlKind, language?: string): WordCommand =>
  edit => {
    const isText = kind === 'richText' || kind === 'text';
    if (isText && !isCaret(edit.selection)) return surroundSelection(edit, kind);
    // Has to come before the general path, which would replace the selected picture with the grey
    // square.
    if (kind === 'picture' && isPicture(edit)) return surroundSelection(edit, kind);
    const control = newControl(edit, kind, language);
    if (kind === 'checkbox') {
      // The box run and both checkbox states name this font, so it is listed along with them.
      listFont(edit, 'MS Gothic');
      opened(control.children.at(-1) as LosslessNode).children = [boxRun(edit.prefix)];
    } else if (kind === 'picture') {
      const most = lineWidthAt(edit.document, edit.range.start.paragraph);
      opened(control.children.at(-1) as LosslessNode).children = [
        pictureRun(edit, placeholderPicture(), { most }),
      ];
      setChild(first(control, 'sdtPr')!, create(`${edit.prefix}:showingPlcHdr`));
    } else showPrompt(edit, control, PROMPTS[kind]);
    const { caret } = replaceWith(edit, edit.range, [{ content: [control] }]);
    const isSame = edit.range.start.paragraph === edit.range.end.paragraph;
    // The new content stays selected, so that typing replaces a prompt: inserted at offset 3, the
    // selection runs from 3 to the caret. A checkbox gets only a caret, and so does a range over
    // several paragraphs, whose start offset may belong to another paragraph than the caret.
    return kind === 'checkbox' || !isSame
      ? { anchor: caret }
      : { anchor: { ...caret, offset: edit.range.start.offset }, focus: caret };
  };

/** Whether just a picture is selected. */
function isPicture({ document, range: { start, end } }: WordEdit): boolean {
  const { node } = document.paragraph(start.paragraph)!;
  // Items without text are left out, so that a mark of no width beside the picture does not count
  // as a second item.
  const items = positioned(flattenInline(node)).filter(
    item => item.start >= start.offset && item.end <= end.offset && item.text !== '',
  );
  // The count is tested before `items[0]` is read; a caret yields no items and ends here with
  // false.
  return start.paragraph === end.paragraph && items.length === 1 && walk(items[0]!.node, 'pic').length > 0;
}

function newControl(edit: WordEdit, kind: ControlKind, language?: string): LosslessNode {
  const { prefix } = edit;
  const named = creator(prefix);
  // Gives a whole number from 1 to 2147483646, which is never zero and fits a signed 32-bit
  // integer.
  const id = named('id', { val: Math.floor(1 + Math.random() * 0x7ffffffe) });
  return named('sdt', {}, [named('sdtPr', {}, [id, ...kindOf(edit, kind, language)]), named('sdtContent')]);
}

function kindOf(
  edit: WordEdit,
  kind: ControlKind,
  language = edit.document.model.defaultLanguage ?? 'en-US',
): readonly LosslessNode[] {
  const { prefix } = edit;
  const named = creator(prefix);
  switch (kind) {
    // Formatted text has no element of its own; a control without a kind counts as this one.
    case 'richText':
      return [];
    case 'text':
    case 'picture':
      return [named(kind)];
    case 'date': {
      const said = [
        named('dateFormat', { val: fieldDatePicture('date', language) }),
        named('lid', { val: language }),
        named('storeMappedDataAs', { val: 'dateTime' }),
        named('calendar', { val: 'gregorian' }),
      ];
      return [named('date', {}, said)];
    }
    case 'dropDown':
    case 'comboBox':
      return [named(kind === 'dropDown' ? 'dropDownList' : 'comboBox')];
    case 'checkbox': {
      // The checkbox elements belong to a later namespace than the rest, so its prefix is settled
      // on the outermost element of the part before any of them is named.
      const root = edit.open(edit.document.bodyPath.slice(0, 1));
      const younger = youngerPrefix(root, 'w14', 'http://schemas.microsoft.com/office/word/2010/wordml');
      const state = (local: string, val: string) =>
        create(`${younger}:${local}`, { [`${younger}:val`]: val, [`${younger}:font`]: 'MS Gothic' });
      // Starts at 0, in step with the sign U+2610 that `boxRun` writes; changing one without the
      // other would show a state that the control does not have.
      const checked = create(`${younger}:checked`, { [`${younger}:val`]: '0' });
      const states = [state('checkedState', '2612'), state('uncheckedState', '2610')];
      return [create(`${younger}:checkbox`, {}, [checked, ...states])];
    }
  }
}

function boxRun(prefix: string): LosslessNode {
  const named = ['ascii', 'eastAsia', 'hAnsi'].map(name => [`${prefix}:${name}`, 'MS Gothic']);
  const fonts = create(`${prefix}:rFonts`, { ...Object.fromEntries(named), [`${prefix}:hint`]: 'eastAsia' });
  return create(`${prefix}:r`, {}, [
    create(`${prefix}:rPr`, {}, [fonts]),
    create(`${prefix}:t`, {}, ['\u2610']),
  ]);
}

/** Text within a paragraph, or whole paragraphs that stand beside each other. */
function surroundSelection(edit: WordEdit, kind: ControlKind): ReturnType<WordCommand> {
  const { start, end } = edit.range;
  const control = newControl(edit, kind);
  if (start.paragraph === end.paragraph) {
    const node = edit.paragraph(start.paragraph);
    const offsets = [start.offset, end.offset];
    // Cutting at both offsets first leaves no item half selected: "Hello" with 1 to 3 selected
    // becomes "H", "el" and "lo", and only "el" goes into the control.
    const items = positioned(splitItems(flattenInline(node), offsets, edit.prefix, edit.nextId));
    const isInside = (from: number, to: number) => from >= start.offset && to <= end.offset;
    const written = items.map(item =>
      isInside(item.start, item.end) ? { ...item, ...within(item, control) } : item,
    );
    rebuildInline(node, written, edit.nextId);
    // The control adds no characters of its own, so the old offsets still select the same text.
    return {
      anchor: { paragraph: node, offset: start.offset },
      focus: { paragraph: node, offset: end.offset },
    };
  }
  const { document } = edit;
  const holder = edit.holder(start.paragraph);
  const [first, last] = [start, end].map(({ paragraph }) =>
    edit.current(document.paragraph(paragraph)!.node),
  );
  const [from, to] = [first!, last!].map(each => holder.children.indexOf(each));
  // A plain text control cannot hold paragraphs, and an index below 0 means that the last
  // paragraph stands in another holder than the first, such as a table cell. This is checked
  // before the splice changes anything.
  if (kind === 'text' || to! < 0)
    throw new UserFacingError(tr('Select text of one paragraph, or whole paragraphs, for this control.'));
  const content = opened(control.children.at(-1) as LosslessNode);
  // One call takes the paragraphs out and puts the control in their place: from 2 to 4, three
  // children leave and one comes in. Whatever stands between the paragraphs moves along with them.
  content.children = holder.children.splice(from!, to! - from! + 1, control);
  return undefined;
}

/** The parts of a field stand in the control one by one. */
const within = (
  { wrappers, parts }: ReturnType<typeof flattenInline>[number],
  control: LosslessNode,
): Pick<ReturnType<typeof flattenInline>[number], 'wrappers' | 'parts'> => ({
  wrappers: [control, ...wrappers],
  ...(parts && { parts: parts.map(part => ({ ...part, wrappers: [control, ...part.wrappers] })) }),
});
