// Enter in a field for formatted text: the field goes on over several paragraphs.
import { create, opened, remove } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode } from '#core/lossless/node.ts';
import type { NodeSelection } from '#docx/edit/document/positions.ts';
import { protectionOf } from '#docx/edit/review/protection/protection.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { replaceContent } from '#docx/edit/text/replace-range.ts';
import { controlInfo, inlineControls } from './controls.ts';

/**
 * Divides the text of a field within the line. One that shares its line with other text can't hold paragraphs: there a new
 * line begins in it. Nothing where no such field holds the selection; at an edge of one beside other text, only a form's
 * field is meant.
 */
export function divideField(edit: WordEdit): NodeSelection | undefined {
  const { document, range, track } = edit;
  const { start, end } = range;
  if (start.paragraph !== end.paragraph) return undefined;
  const stored = document.paragraph(start.paragraph)!.node;
  const isAlone = fieldAlone(stored) !== undefined;
  const takesEdges = isAlone || protectionOf(document.model) === 'forms';
  const isMeant = inlineControls(stored).some(({ control, start: from, end: to }) => {
    const info = controlInfo(control);
    const isWithin = takesEdges
      ? from <= start.offset && end.offset <= to
      : from < start.offset && end.offset < to;
    return isWithin && info?.kind === 'richText' && !info.placeholder && !info.contentLocked;
  });
  if (!isMeant) return undefined;
  const tracked = track && { track };
  const node = edit.paragraph(start.paragraph);
  const holder = edit.holder(start.paragraph);
  if (!isAlone) {
    const lines = [{ content: ['\v'] }];
    const options = { ...tracked, entersControl: true };
    return { anchor: replaceContent(edit, holder, [node], start.offset, end.offset, lines, options).caret };
  }
  const field = fieldAlone(node)!;
  const inside = first(field, 'sdtContent')!;
  const content = create(inside.name, {}, [node]);
  const block = opened({ ...field, children: [...elements(field).filter(each => each !== inside), content] });
  holder.children[holder.children.indexOf(node)] = block;
  node.children.splice(node.children.indexOf(field), 0, ...inside.children);
  remove(node, field);
  const lines = [{ content: [] }, { content: [] }];
  const divided = replaceContent(edit, content, [node], start.offset, end.offset, lines, tracked);
  return { anchor: divided.caret };
}

/** The field that is all of a paragraph. */
export function fieldAlone(paragraph: LosslessNode): LosslessNode | undefined {
  const [only, ...others] = elements(paragraph).filter(
    each => !hasLocalName(each, 'pPr') && !hasLocalName(each, 'proofErr'),
  );
  const isField = only && others.length === 0 && hasLocalName(only, 'sdt');
  return isField && controlInfo(only)?.kind === 'richText' ? only : undefined;
}
