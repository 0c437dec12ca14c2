// Updates the selected fields: their results are written anew in the look that they had.
import { attribute } from '#core/lossless/attributes.ts';
import { first } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { languageAt } from '#docx/edit/document/paragraph-models.ts';
import { isCaret, type NodePosition, type WordPosition } from '#docx/edit/document/positions.ts';
import { selectedParts } from '#docx/edit/document/selected-text.ts';
import { stylesOf } from '#docx/edit/format/inherited-look.ts';
import { paragraphHeadingLevel } from '#docx/edit/references/contents/heading-levels.ts';
import { endsHere } from '#docx/edit/references/links/link-fields.ts';
import { boxedParagraphs, fieldsIn } from '#docx/edit/references/listed/paragraph-fields.ts';
import { type FieldValues, fieldResult } from '#docx/edit/references/results/field-results.ts';
import { referenceLooks, showsAlready, withEmphasis } from '#docx/edit/references/results/reference-looks.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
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
  (values: FieldValues, only?: Pick<RegExp, 'test'>): WordCommand =>
  edit => {
    const { document, selection, prefix } = edit;
    const isPoint = isCaret(selection);
    const grown = new Map<number, readonly Growth[]>();
    const sequences = sequenceNumbers(document);
    for (const { paragraph, from, to } of selectedParts(document, selection)) {
      countBoxed(edit, paragraph, sequences, values);
      const items = positioned(flattenInline(document.paragraph(paragraph)!.node));
      const looks = new Map<number, ReturnType<typeof referenceLooks>>();
      const texts = items.map((item, at) => {
        const isSelected = isPoint
          ? item.start <= from && item.end >= from
          : item.start < to && item.end > from;
        const pieces = isSelected && !isLocked(item) && endsHere(item) ? codePieces(item) : undefined;
        if (pieces === undefined || (only && !only.test(bracedCode(pieces)))) return undefined;
        const sequence = sequences.get(paragraph)?.get(item.start) ?? 1;
        const language = languageAt(document, { paragraph, offset: item.start });
        const place = { paragraph, sequence, language, offset: item.start };
        const textOf = ({ code, result }: InnerField): string =>
          fieldResult(flatCode(code, textOf), document, place, values) ?? result;
        const code = flatCode(pieces, textOf);
        const text = fieldResult(code, document, place, values);
        // A text that went away would leave nothing to click at.
        if (!text) return undefined;
        const parts = referenceLooks(document, code, text);
        if (parts) looks.set(at, parts);
        return parts ? !showsAlready(item, parts) && text : text !== item.text && text;
      });
      if (texts.every(text => !text)) continue;
      grown.set(
        paragraph,
        items.flatMap(({ end, text: old }, at) =>
          !texts[at] ? [] : [{ end, by: texts[at].length - old.length }],
        ),
      );
      const node = edit.paragraph(paragraph);
      const written = flattenInline(node).map((item, at) =>
        !texts[at]
          ? item
          : looks.get(at)
            ? withEmphasis(item, texts[at], looks.get(at)!, prefix)
            : withResult(item, texts[at], prefix),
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

/** Each round finds what the one before it wrote; formulas that ask for each other would never come to an end. */
const mostRounds = 9;

/**
 * Formulas count with what other fields show, such as a total of totals: behind an update they are updated again until
 * nothing changes. `update` does so with the fields that it is given, and answers whether the document changed.
 */
export function settleFormulas(update: (only: RegExp) => boolean): void {
  for (let round = 0; round < mostRounds; round++) if (!update(/^\s*(?:=|IF\b|REF\b)/i)) return;
}

/** A field whose result is longer or shorter now; `end` is where it ended. */
interface Growth {
  readonly end: number;
  readonly by: number;
}

/** Captions in text boxes at a paragraph take part in the count. */
function countBoxed(
  edit: WordEdit,
  paragraph: number,
  sequences: ReturnType<typeof sequenceNumbers>,
  values: FieldValues,
): void {
  const { document, prefix } = edit;
  const language = document.model.defaultLanguage;
  for (const [box, node] of boxedParagraphs(document.paragraph(paragraph)!.node).entries()) {
    const numbers = sequences.get(node);
    const texts = positioned(flattenInline(node)).map(item => {
      const sequence = numbers?.get(item.start);
      const pieces = isLocked(item) ? undefined : codePieces(item);
      if (!pieces || (sequence === undefined && !/^\s*STYLEREF\b/i.test(bracedCode(pieces))))
        return undefined;
      const place = { paragraph, sequence: sequence ?? 1, language, offset: -1 };
      const text = fieldResult(
        flatCode(pieces, ({ result }) => result),
        document,
        place,
        values,
      );
      return text === item.text || text === '' ? undefined : text;
    });
    if (texts.every(text => text === undefined)) continue;
    const own = boxedParagraphs(edit.paragraph(paragraph))[box]!;
    const written = flattenInline(own).map((item, at) =>
      texts[at] === undefined ? item : withResult(item, texts[at], prefix),
    );
    rebuildInline(own, written, edit.nextId);
  }
}

/** The number that each SEQ field shows, by its paragraph (of a text box: its node) and the offset at which it stands. */
function sequenceNumbers(
  document: WordEditingDocument,
): ReadonlyMap<number | LosslessNode, ReadonlyMap<number, number>> {
  const counts = new Map<string, { readonly count: number; readonly chapter: string }>();
  const found = new Map<number | LosslessNode, Map<number, number>>();
  /** How many headings of each level have come. */
  const headings: number[] = Array(10).fill(0);
  const styles = stylesOf(document.model);
  for (const [paragraph, { node }] of document.paragraphs.entries()) {
    const level = paragraphHeadingLevel(styles, node);
    if (level > 0) headings[level]!++;
    const boxed = boxedParagraphs(node).flatMap(each =>
      fieldsIn(each).map(field => ({ ...field, holder: each })),
    );
    const own = fieldsIn(node).map(field => ({ ...field, holder: paragraph }));
    for (const { name, args, start, holder } of [...boxed, ...own]) {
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
      const known = found.get(holder) ?? new Map<number, number>();
      found.set(holder, known.set(start, count));
    }
  }
  return found;
}
