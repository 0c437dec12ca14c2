// Updates the selected fields: their results are written anew in the look that they had.
import { attribute } from '#core/lossless/attributes.ts';
import { first } from '#core/lossless/find.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { paragraphModel } from '#docx/edit/document/paragraph-models.ts';
import { isCaret, type NodePosition, type WordPosition } from '#docx/edit/document/positions.ts';
import { selectedParts } from '#docx/edit/document/selected-text.ts';
import { stylesOf } from '#docx/edit/format/inherited-look.ts';
import { paragraphHeadingLevel } from '#docx/edit/references/contents/heading-levels.ts';
import { endsHere } from '#docx/edit/references/links/link-fields.ts';
import { boxedParagraphs, fieldsIn } from '#docx/edit/references/listed/paragraph-fields.ts';
import { type FieldValues, fieldResult } from '#docx/edit/references/results/field-results.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import { flattenInline, type InlineItem, positioned } from '#docx/edit/text/inline-items.ts';
import { rebuildInline } from '#docx/edit/text/rebuild-inline.ts';
import type { InnerField } from '#docx/model/run.ts';
import { firstArgument, hasSwitch, switchArgument } from '#docx/read/fields/field-code.ts';
import { flatCode } from '#docx/read/fields/values/flat-code.ts';
import { bracedCode, codePieces } from './code-pieces.ts';
import { withResult } from './write-result.ts';

const isLocked = ({ node, parts }: InlineItem): boolean => {
  const owner = parts ? first(parts[0]!.node, 'fldChar') : node;
  return /^(?:1|true|on)$/.test(attribute(owner, 'fldLock') ?? '');
};

/** Of a caret, the field that it touches. `only` names the fields that are meant. */
export const updateFields =
  (values: FieldValues, only?: RegExp): WordCommand =>
  edit => {
    const { document, selection, prefix } = edit;
    const isPoint = isCaret(selection);
    const grown = new Map<number, readonly Growth[]>();
    const sequences = sequenceNumbers(document);
    for (const { paragraph, from, to } of selectedParts(document, selection)) {
      const items = positioned(flattenInline(document.paragraph(paragraph)!.node));
      const texts = items.map((item, _at) => {
        const isSelected = isPoint
          ? item.start <= from && item.end >= from
          : item.start < to && item.end > from;
        const pieces = isSelected && !isLocked(item) && endsHere(item) ? codePieces(item) : undefined;
        if (pieces === undefined || (only && !only.test(bracedCode(pieces)))) return undefined;
        const sequence = sequences.get(paragraph)?.get(item.start) ?? 1;
        const language = languageAt(document, paragraph, item.start);
        const place = { paragraph, sequence, language, offset: item.start };
        const textOf = ({ code, result }: InnerField): string =>
          fieldResult(flatCode(code, textOf), document, place, values) ?? result;
        const text = fieldResult(flatCode(pieces, textOf), document, place, values);
        // A text that went away would leave nothing to click at.
        return text === item.text || text === '' ? undefined : text;
      });
      if (texts.every(text => text === undefined)) continue;
      grown.set(
        paragraph,
        items.flatMap(({ end, text: old }, at) =>
          texts[at] === undefined ? [] : [{ end, by: texts[at].length - old.length }],
        ),
      );
      const node = edit.paragraph(paragraph);
      const written = flattenInline(node).map((item, at) =>
        texts[at] === undefined ? item : withResult(item, texts[at], prefix),
      );
      rebuildInline(node, written, edit.nextId);
    }
    const moved = ({ paragraph, offset }: WordPosition): NodePosition => ({
      paragraph: edit.current(document.paragraph(paragraph)!.node),
      offset: (grown.get(paragraph) ?? []).reduce(
        (at, { end, by }) => (offset >= end ? at + by : at),
        offset,
      ),
    });
    // A caret right behind a field stays there.
    return grown.size === 0 ? undefined : { anchor: moved(selection.anchor), focus: moved(selection.focus) };
  };

/** The language of the text at a place, or that of the whole document. */
function languageAt(document: WordEditingDocument, paragraph: number, offset: number): string | undefined {
  const run = paragraphModel(document, paragraph)?.runs.find(
    ({ text, source }) => source.offset !== undefined && source.offset + text.length > offset,
  );
  return run?.language ?? document.model.defaultLanguage;
}

/** A field whose result is longer or shorter now; `end` is where it ended. */
interface Growth {
  readonly end: number;
  readonly by: number;
}

/** The number that each SEQ field shows, by its paragraph and the offset at which it stands. */
function sequenceNumbers(document: WordEditingDocument): ReadonlyMap<number, ReadonlyMap<number, number>> {
  const counts = new Map<string, { readonly count: number; readonly chapter: string }>();
  const found = new Map<number, Map<number, number>>();
  /** How many headings of each level have come. */
  const headings: number[] = Array(10).fill(0);
  const styles = stylesOf(document.model);
  for (const [paragraph, { node }] of document.paragraphs.entries()) {
    const level = paragraphHeadingLevel(styles, node);
    if (level > 0) headings[level]!++;
    const boxed = boxedParagraphs(node).flatMap(each =>
      fieldsIn(each).map(field => ({ ...field, start: -1 })),
    );
    for (const { name, args, start } of [...boxed, ...fieldsIn(node)]) {
      if (name !== 'SEQ') continue;
      const sequence = (firstArgument(args) ?? '').toLowerCase();
      const above = Number(switchArgument(args, 's')) || 0;
      const chapter = headings.slice(0, above + 1).join('.');
      const before = counts.get(sequence);
      const last = before && (above === 0 || before.chapter === chapter) ? before.count : 0;
      const reset = Number(switchArgument(args, 'r'));
      const isReset = hasSwitch(args, 'r') && Number.isFinite(reset);
      const count = hasSwitch(args, 'c') ? last : isReset ? reset : last + 1;
      counts.set(sequence, { count, chapter });
      const own = found.get(paragraph) ?? new Map<number, number>();
      found.set(paragraph, own.set(start, count));
    }
  }
  return found;
}
