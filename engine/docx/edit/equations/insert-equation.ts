// Puts a new equation into the text: on a line of its own in an empty paragraph, else among the text.
import { declarePrefixes } from '#core/lossless/declare-prefixes.ts';
import { create } from '#core/lossless/edit.ts';
import { first } from '#core/lossless/find.ts';
import { bindingsAt } from '#core/lossless/namespaces.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { escapeText } from '#core/xml/entities.ts';
import { selectedText } from '#docx/edit/document/selected-text.ts';
import { listFont } from '#docx/edit/parts/font-table.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { ensureStyle } from '#docx/edit/styles/ensure-style.ts';
import { replaceWith } from '#docx/edit/typing/replace-selection.ts';
import { OBJECT_CHARACTER } from '#docx/model/run.ts';
import { type MathSyntax, readFormula } from '#math/input/new-equation.ts';
import type { MathLetters } from '#math/model/letters.ts';
import { promptText } from '#math/model/prompt.ts';
import { lettersIn } from './write-equation.ts';

export interface NewEquation {
  /** A formula on one line; without one, what is selected becomes the equation, or it asks for one. */
  readonly text?: string;
  readonly syntax?: MathSyntax;
}

/** Under that name, programs know the prompt themselves. */
const promptEntry = 'DefaultPlaceholder_2098659788';

const namespaces = { m: 'http://schemas.openxmlformats.org/officeDocument/2006/math' };

/** The caret stands before the new equation. */
export const insertEquation =
  ({ text, syntax }: NewEquation = {}): WordCommand =>
  edit => {
    const { range } = edit;
    const selected = selectedText(edit.document, edit.selection);
    const isFormula = text === undefined && selected.trim() !== '' && !/[\n\ufffc]/.test(selected);
    const at = isFormula ? range : { start: range.end, end: range.end };
    const letters = lettersIn(edit, at.start.paragraph);
    const line = text ?? (isFormula ? selected : '');
    const own = edit.document.paragraph(at.start.paragraph)!.text;
    const isAlone = isFormula ? own.trim() === selected.trim() : own === '';
    const placed = line
      ? newEquation(edit, line, letters, syntax, isAlone)
      : placedEquation(edit, [promptRun(edit, letters)], isAlone);
    listFont(edit, 'Cambria Math');
    const content = [line ? placed : control(edit, placed)];
    const { caret } = replaceWith(edit, at, [{ content }]);
    return { anchor: { ...caret, offset: caret.offset - OBJECT_CHARACTER.length } };
  };

/** The equation that a line says; one that is alone in its paragraph stands in the middle. */
export const newEquation = (
  edit: WordEdit,
  line: string,
  letters: MathLetters,
  syntax: MathSyntax | undefined,
  isAlone: boolean,
): LosslessNode => placedEquation(edit, readFormula(line, { letters }, syntax), isAlone);

function placedEquation(edit: WordEdit, content: readonly LosslessNode[], isAlone: boolean): LosslessNode {
  const equation = create('m:oMath', {}, content);
  const placed = isAlone ? create('m:oMathPara', {}, [equation]) : equation;
  declarePrefixes(placed, namespaces, bindingsAt(first(edit.document.tree)!));
  return placed;
}

/** What shows until somebody writes there. */
function promptRun(edit: WordEdit, letters: MathLetters): LosslessNode {
  const style = ensureStyle(edit, 'PlaceholderText') ?? 'PlaceholderText';
  const [look] = letters.run();
  look!.children.unshift(create(`${edit.prefix}:rStyle`, { [`${edit.prefix}:val`]: style }));
  return create('m:r', {}, [
    create('m:rPr', {}, [create('m:sty', { 'm:val': 'p' })]),
    look!,
    create('m:t', {}, [escapeText(promptText())]),
  ]);
}

/** The control around it, which goes with the first letter. */
function control({ prefix, nextId }: WordEdit, content: LosslessNode): LosslessNode {
  const make = (name: string, value?: string, children: readonly LosslessNode[] = []) =>
    create(`${prefix}:${name}`, value === undefined ? {} : { [`${prefix}:val`]: value }, children);
  const face = { [`${prefix}:ascii`]: 'Cambria Math', [`${prefix}:hAnsi`]: 'Cambria Math' };
  return make('sdt', undefined, [
    make('sdtPr', undefined, [
      make('rPr', undefined, [create(`${prefix}:rFonts`, face), make('i')]),
      make('id', nextId()),
      make('placeholder', undefined, [make('docPart', promptEntry)]),
      make('temporary'),
      make('showingPlcHdr'),
      make('equation'),
    ]),
    make('sdtContent', undefined, [content]),
  ]);
}
