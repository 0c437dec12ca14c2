// Captions: paragraphs with a number of their own among those of their label.
import { remembered } from '#core/lists/remembered.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { paragraphText } from '#docx/edit/text/inline-items.ts';
import { keptText } from '#docx/edit/text/kept-text.ts';
import { firstArgument, switchArgument } from '#docx/read/fields/field-code.ts';
import { boxedParagraphs, fieldsIn } from './paragraph-fields.ts';

export interface CaptionNumbering {
  /** As a field's `\*` switch has it, such as `ARABIC`. */
  readonly format: string;
  /** The level of the headings whose number stands before it. */
  readonly chapter?: number;
  readonly separator?: string;
}

export interface Caption {
  readonly paragraph: number;
  /** Whose numbers it counts among, such as "Figure". */
  readonly label: string;
  /** The number's offsets, with that of the chapter before it. */
  readonly start: number;
  readonly end: number;
  readonly text: string;
  readonly numbering: CaptionNumbering;
  /** It stands in a text box at that paragraph: its number among the paragraphs there. */
  readonly box?: number;
}

/** All of the open story, in order. */
export const captionsOf = remembered((document: WordEditingDocument): readonly Caption[] =>
  document.paragraphs.flatMap(({ node, text }, paragraph): Caption[] => {
    const boxed = boxedParagraphs(node).flatMap((each, box): Caption[] => {
      const found = captionIn(each, paragraphText(each));
      return found ? [{ paragraph, ...found, box }] : [];
    });
    const own = captionIn(node, text);
    return own ? [...boxed, { paragraph, ...own }] : boxed;
  }),
);

function captionIn(node: LosslessNode, text: string): Omit<Caption, 'paragraph'> | undefined {
  const fields = fieldsIn(node);
  const number = fields.find(({ name }) => name === 'SEQ');
  const sequence = number && firstArgument(number.args);
  if (!sequence) return undefined;
  const chapter = fields.findLast(({ name, end }) => name === 'STYLEREF' && end <= number.start);
  const between = chapter ? text.slice(chapter.end, number.start) : '';
  const start = chapter && !/[\p{L}\p{N}]/u.test(between) ? chapter.start : number.start;
  const level = Number(switchArgument(number.args, 's'));
  const numbering = {
    format:
      number.args.find((each, at) => number.args[at - 1] === '\\*' && !/format$/i.test(each)) ?? 'ARABIC',
    ...(start < number.start && level > 0 && { chapter: level, separator: between.replace('\u2011', '-') }),
  };
  return { label: labelOf(sequence), start, end: number.end, text: plain(keptText(node)), numbering };
}

/** Sequences have names of one word: that of "My map" is My_map. */
export const sequenceOf = (label: string): string => label.trim().replace(/\s+/g, '_');
export const labelOf = (sequence: string): string => sequence.replaceAll('_', ' ');

/** A text as lists show it: in one line, without pictures. */
export const plain = (text: string): string => text.replaceAll('\uFFFC', '').replace(/\s+/g, ' ').trim();
