// Captions for pictures, tables and equations, numbered by their label.

import { create } from '#core/lossless/edit.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { hasLocalName } from '#core/lossless/node.ts';
import { ensure, setProperty } from '#core/lossless/properties.ts';
import { escapeText } from '#core/xml/entities.ts';
import { isNote } from '#docx/edit/document/story-name.ts';
import type { NewShape } from '#docx/edit/objects/shapes/new-look.ts';
import { insertShape } from '#docx/edit/objects/shapes/new-shape.ts';
import { updateFields } from '#docx/edit/references/fields/update-fields.ts';
import { sequenceOf } from '#docx/edit/references/listed/captions.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { ensureStyle } from '#docx/edit/styles/ensure-style.ts';
import { textNodes } from '#docx/edit/text/run-text.ts';
import { fieldParts, firstArgument } from '#docx/read/fields/field-code.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';

export interface CaptionOptions {
  /** Such as "Figure": whose numbers it counts among. */
  readonly label: string;
  readonly text?: string;
  /** It stands above what it names. */
  readonly above?: boolean;
  /** It names something in a cell, such as a picture, and stands there instead of beside the table. */
  readonly inCell?: boolean;
  readonly withoutLabel?: boolean;
  /** As a field's `\*` switch has it, such as `ROMAN`. */
  readonly format?: string;
  /** The level of the headings whose number stands before its own; numbers begin anew behind each. */
  readonly chapter?: number;
  readonly separator?: string;
  /** Beside a picture that isn't in the line, as a text box: its upper left corner, from the column and the paragraph. */
  readonly box?: Required<Pick<NewShape, 'x' | 'y' | 'width'>> & Pick<NewShape, 'wrap'>;
}

const showNumbers =
  (isMeant: Pick<RegExp, 'test'>): WordCommand =>
  edit =>
    updateFields({ now: new Date(), fileName: '', pages: 0, pageOf: () => undefined }, isMeant)(edit);

/** Has the selected captions show the numbers that they have now; nothing in them asks for the pages. */
export const countCaptions = showNumbers(/^\s*(?:SEQ|STYLEREF)\b/i);

/** Only those of a label: others may have come from another text, and are to say what they said there. */
export const countCaptionsOf = ({ label }: Pick<CaptionOptions, 'label'>): WordCommand =>
  showNumbers({
    test: code => {
      const { name, args } = fieldParts(code);
      const isOwn = firstArgument(args)?.toLowerCase() === sequenceOf(label).toLowerCase();
      return name === 'STYLEREF' || (name === 'SEQ' && isOwn);
    },
  });

/** In points, until it has grown with its text. */
export const captionHeight = 24;

/** A paragraph beside the selected one, or beside the whole table around it unless it names something in there. `countCaptionsOf` gives it its number. */
export const insertCaption =
  ({
    label,
    text = '',
    above = false,
    inCell = false,
    withoutLabel,
    format = 'ARABIC',
    chapter,
    separator = '-',
    box,
  }: CaptionOptions): WordCommand =>
  edit => {
    const { prefix, document, range } = edit;
    if (isNote(document.story))
      throw new UserFacingError(tr('Captions belong to the text itself, not to a note.'));
    const style = ensureStyle(edit, 'Caption') ?? 'Caption';
    const run = (shown: string) => create(`${prefix}:r`, {}, textNodes(prefix, shown));
    const properties = [
      create(`${prefix}:pStyle`, { [`${prefix}:val`]: style }),
      ...(above ? [create(`${prefix}:keepNext`)] : []),
    ];
    const between = separator === '-' ? '\u2011' : separator;
    const content = [
      ...(withoutLabel ? [] : [run(`${label} `)]),
      ...(chapter ? [...fieldRuns(`STYLEREF ${chapter} \\s`, '1', prefix), run(between)] : []),
      ...fieldRuns(`SEQ ${sequenceOf(label)} \\* ${format}${chapter ? ` \\s ${chapter}` : ''}`, '1', prefix),
      ...(text === '' ? [] : [run(/^[\p{L}\p{N}]/u.test(text) ? ` ${text}` : text)]),
    ];
    const caption = create(`${prefix}:p`, {}, [create(`${prefix}:pPr`, {}, properties), ...content]);
    if (box) return insertShape({ ...box, height: captionHeight, caption })(edit);
    putBeside(edit, range.start.paragraph, caption, { above, inCell });
    return { anchor: { paragraph: caption, offset: Number.MAX_SAFE_INTEGER } };
  };

function putBeside(
  edit: WordEdit,
  paragraph: number,
  added: LosslessNode,
  { above, inCell }: { readonly above: boolean; readonly inCell: boolean },
): void {
  const { document } = edit;
  const path = document.pathOf(paragraph);
  const outer = path.findIndex((node, at) => at >= document.bodyPath.length && hasLocalName(node, 'tbl'));
  const depth = outer < 0 || inCell ? path.length - 1 : outer;
  // A figure stays on the page of the caption below it; in a cell, that would keep whole rows together.
  if (!above && outer < 0) {
    const { prefix } = edit;
    setProperty(ensure(edit.paragraph(paragraph), `${prefix}:pPr`), `${prefix}:keepNext`, {});
  }
  const holder = edit.open(path.slice(0, depth));
  const at = holder.children.indexOf(edit.current(path[depth]!));
  holder.children.splice(above ? at : at + 1, 0, added);
}

/** A whole field as runs; `result` stands until it is updated. */
export function fieldRuns(code: string, result: string, prefix: string): LosslessNode[] {
  const run = (...children: readonly LosslessNode[]) => create(`${prefix}:r`, {}, children);
  const mark = (type: string) => run(create(`${prefix}:fldChar`, { [`${prefix}:fldCharType`]: type }));
  const instruction = create(`${prefix}:instrText`, { 'xml:space': 'preserve' }, [escapeText(` ${code} `)]);
  return [
    mark('begin'),
    run(instruction),
    ...(result === '' ? [] : [mark('separate'), run(...textNodes(prefix, result))]),
    mark('end'),
  ];
}
