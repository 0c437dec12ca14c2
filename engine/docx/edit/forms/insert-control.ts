// New content controls: around the selected text, or with a prompt at the caret.
import { create, opened } from '#core/lossless/edit.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { youngerPrefix } from '#core/lossless/younger-prefix.ts';
import { isCaret } from '#docx/edit/document/positions.ts';
import { listFont } from '#docx/edit/parts/font-table.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { flattenInline, positioned } from '#docx/edit/text/inline-items.ts';
import { rebuildInline, splitItems } from '#docx/edit/text/rebuild-inline.ts';
import { showPrompt } from '#docx/edit/typing/placeholders.ts';
import { replaceWith } from '#docx/edit/typing/replace-selection.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import type { ControlKind } from './controls.ts';

export type NewControl = Exclude<ControlKind, 'picture'>;

const PROMPTS: Readonly<Partial<Record<NewControl, string>>> = {
  date: tr('Click or tap to enter a date.'),
  dropDown: tr('Choose an item.'),
  comboBox: tr('Choose an item.'),
};

/** Selected text comes into a control for text; other kinds take its place. */
export const insertControl =
  (kind: NewControl): WordCommand =>
  edit => {
    const isText = kind === 'richText' || kind === 'text';
    if (isText && !isCaret(edit.selection)) return surroundSelection(edit, kind);
    const control = newControl(edit, kind);
    if (kind === 'checkbox') {
      listFont(edit, 'MS Gothic');
      opened(control.children.at(-1) as LosslessNode).children = [boxRun(edit.prefix)];
    } else showPrompt(edit, control, PROMPTS[kind]);
    const { caret } = replaceWith(edit, edit.range, [{ content: [control] }]);
    const isSame = edit.range.start.paragraph === edit.range.end.paragraph;
    return kind === 'checkbox' || !isSame
      ? { anchor: caret }
      : { anchor: { ...caret, offset: edit.range.start.offset }, focus: caret };
  };

function newControl(edit: WordEdit, kind: NewControl): LosslessNode {
  const { prefix } = edit;
  const named = (local: string, attributes = {}, children: readonly LosslessNode[] = []) =>
    create(`${prefix}:${local}`, attributes, children);
  const id = named('id', { [`${prefix}:val`]: Math.floor(1 + Math.random() * 0x7ffffffe) });
  return named('sdt', {}, [named('sdtPr', {}, [id, ...kindOf(edit, kind)]), named('sdtContent')]);
}

function kindOf(edit: WordEdit, kind: NewControl): readonly LosslessNode[] {
  const { prefix } = edit;
  const named = (local: string, val?: string) =>
    create(`${prefix}:${local}`, val === undefined ? {} : { [`${prefix}:val`]: val });
  switch (kind) {
    case 'richText':
      return [];
    case 'text':
      return [named('text')];
    case 'date': {
      const said = [
        named('dateFormat', 'M/d/yyyy'),
        named('lid', edit.document.model.defaultLanguage ?? 'en-US'),
        named('storeMappedDataAs', 'dateTime'),
        named('calendar', 'gregorian'),
      ];
      return [create(`${prefix}:date`, {}, said)];
    }
    case 'dropDown':
    case 'comboBox':
      return [named(kind === 'dropDown' ? 'dropDownList' : 'comboBox')];
    case 'checkbox': {
      const root = edit.open(edit.document.bodyPath.slice(0, 1));
      const younger = youngerPrefix(root, 'w14', 'http://schemas.microsoft.com/office/word/2010/wordml');
      const state = (local: string, val: string) =>
        create(`${younger}:${local}`, { [`${younger}:val`]: val, [`${younger}:font`]: 'MS Gothic' });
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
function surroundSelection(edit: WordEdit, kind: NewControl): ReturnType<WordCommand> {
  const { start, end } = edit.range;
  const control = newControl(edit, kind);
  if (start.paragraph === end.paragraph) {
    const node = edit.paragraph(start.paragraph);
    const offsets = [start.offset, end.offset];
    const items = positioned(splitItems(flattenInline(node), offsets, edit.prefix, edit.nextId));
    const isInside = (from: number, to: number) => from >= start.offset && to <= end.offset;
    const written = items.map(item =>
      isInside(item.start, item.end) ? { ...item, ...within(item, control) } : item,
    );
    rebuildInline(node, written, edit.nextId);
    return {
      anchor: { paragraph: node, offset: start.offset },
      focus: { paragraph: node, offset: end.offset },
    };
  }
  const { document } = edit;
  const holder = edit.holder(start.paragraph);
  const [first, last] = [start, end].map(({ paragraph }) =>
    edit.current(document.paragraphs[paragraph]!.node),
  );
  const [from, to] = [first!, last!].map(each => holder.children.indexOf(each));
  if (kind === 'text' || to! < 0)
    throw new UserFacingError(tr('Select text of one paragraph, or whole paragraphs, for this control.'));
  const content = opened(control.children.at(-1) as LosslessNode);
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
