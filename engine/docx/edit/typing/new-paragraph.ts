// Enter: a new paragraph, in the style that follows the one it ends; in an empty list item, the list's end.

import { attribute } from '#core/lossless/attributes.ts';
import { create, opened, remove } from '#core/lossless/edit.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode, localName } from '#core/lossless/node.ts';
import { ensure, setProperty } from '#core/lossless/properties.ts';
import { attr, child } from '#core/xml/node.ts';
import { paragraphModel } from '#docx/edit/document/paragraph-models.ts';
import { isCaret } from '#docx/edit/document/positions.ts';
import { formatRun } from '#docx/edit/format/format-text.ts';
import { stylesOf } from '#docx/edit/format/inherited-look.ts';
import type { RunChange } from '#docx/edit/format/run-change.ts';
import { allOf } from '#docx/edit/format/run-changes.ts';
import { controlInfo, inlineControls, takesLines } from '#docx/edit/forms/controls.ts';
import { divideField } from '#docx/edit/forms/divide-field.ts';
import { leaveList } from '#docx/edit/lists/list-levels.ts';
import { isRecord } from '#docx/edit/review/tracked-markup.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { lookAtEnd, textRuns } from '#docx/edit/text/paragraph-marks.ts';
import { inSight } from './line-at-section-end.ts';
import { replaceSelection, replaceWith } from './replace-selection.ts';

export const newParagraph: WordCommand = edit => newParagraphWith([])(edit);

/**
 * `looks` were chosen at the caret for what is typed next. `isOutside` tells that the caret, at an edge of a control, stands
 * outside it.
 */
export const newParagraphWith = (looks: readonly RunChange[], isOutside = false): WordCommand =>
  inSight(edit => {
    const { start, end } = edit.range;
    const control = textAround(edit);
    if (control) return takesLines(control) ? replaceSelection('\v')(edit) : undefined;
    const divided = isOutside ? undefined : divideField(edit);
    if (divided) return divided;
    const { node, text } = edit.document.paragraph(end.paragraph)!;
    const model = paragraphModel(edit.document, end.paragraph);
    if (isCaret(edit.selection) && text === '' && model?.listFormat !== undefined) return leaveList(edit);
    const isAtEnd = end.offset === text.length && text !== '';
    if (!isAtEnd) return replaceSelection('\n', { isBehind: holdsFieldsAlone(node, text) })(edit);
    const next = nextStyle(edit, model?.style.styleId);
    const { caret } = replaceWith(edit, { start, end }, [{ content: [] }, { content: [] }]);
    if (next === undefined) formatMark(edit, caret.paragraph, allOf(goingOnFrom(node), ...looks));
    else restyle(caret.paragraph, next, edit);
    return { anchor: caret };
  });

/** Fields that show nothing yet, such as a picture to be merged: whoever goes on below them has just written them. */
function holdsFieldsAlone(paragraph: LosslessNode, text: string): boolean {
  const marks = walk(paragraph, 'fldChar').map(mark => attribute(mark, 'fldCharType'));
  const count = (type: string) => marks.filter(each => each === type).length;
  return text === '' && count('begin') > 0 && count('begin') === count('end');
}

/** The control within the line whose plain text holds the selection: it is one text, which no paragraph can divide. */
function textAround({ document, range: { start, end } }: WordEdit): LosslessNode | undefined {
  if (start.paragraph !== end.paragraph) return undefined;
  return inlineControls(document.paragraph(start.paragraph)!.node).find(
    each => each.start < start.offset && end.offset < each.end && controlInfo(each.control)?.kind === 'text',
  )?.control;
}

/** Whatever the paragraph's mark looked like, the next line goes on in the look of its last text. */
function goingOnFrom(paragraph: LosslessNode): RunChange {
  const look = lookAtEnd(paragraph, 'last');
  if (textRuns(paragraph).length === 0) return () => {};
  return properties => {
    const records = elements(properties).filter(isRecord);
    const changes = records.filter(each => hasLocalName(each, 'rPrChange'));
    opened(properties).children = [
      ...records.filter(each => !changes.includes(each)),
      ...(look ? elements(look) : []),
      ...changes,
    ];
  };
}

function formatMark(edit: WordEdit, paragraph: LosslessNode, change: RunChange): void {
  const properties = ensure(paragraph, `${edit.prefix}:pPr`);
  formatRun(edit, paragraph, properties, change);
  if (first(properties) === undefined) remove(paragraph, properties);
}

/** The style of the paragraph behind one of this style, where it is another one. */
export function nextStyle({ document }: WordEdit, styleId: string | undefined): string | undefined {
  const styles = stylesOf(document.model);
  const style = styleId === undefined ? undefined : styles.style(styleId, 'paragraph');
  const next = attr(child(style, 'next'), 'val');
  return next !== '' && next !== styleId && styles.style(next, 'paragraph') ? next : undefined;
}

/** The new paragraph starts afresh: only its section and its tracked mark stay. */
function restyle(paragraph: LosslessNode, style: string, { prefix, document }: WordEdit): void {
  const properties = ensure(paragraph, `${prefix}:pPr`);
  const mark = first(properties, 'rPr');
  const records = mark ? elements(mark).filter(each => /^(?:ins|del)$/.test(localName(each))) : [];
  const section = first(properties, 'sectPr');
  opened(properties).children = [
    ...(records.length > 0 ? [create(`${prefix}:rPr`, {}, records)] : []),
    ...(section ? [section] : []),
  ];
  const isDefault = stylesOf(document.model).defaultParagraphStyle === style;
  if (!isDefault) setProperty(properties, `${prefix}:pStyle`, { [`${prefix}:val`]: style });
  if (first(properties) === undefined)
    paragraph.children = paragraph.children.filter(each => each !== properties);
}
