// The code of a field with the fields in it: read as pieces, shown in braces, and written from a typed text.
import { attribute } from '#core/lossless/attributes.ts';
import { cloneTree, create } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode, localName } from '#core/lossless/node.ts';
import { escapeText } from '#core/xml/entities.ts';
import type { InlineItem } from '#docx/edit/text/inline-items.ts';
import { partText } from '#docx/edit/text/run-text.ts';
import type { FieldCodePiece } from '#docx/model/run.ts';
import { codeText } from './scan-fields.ts';

interface OpenField {
  readonly code: FieldCodePiece[];
  result: string;
  isSeparated: boolean;
}

/** The pieces of an inline item that is a field; nothing for other items. */
export function codePieces({ node, parts }: InlineItem): readonly FieldCodePiece[] | undefined {
  if (hasLocalName(node, 'fldSimple')) return [attribute(node, 'instr') ?? ''];
  return parts && piecesIn(parts.flatMap(each => runsIn(each.node)));
}

/** The pieces of the field with which the runs begin. */
export function piecesIn(runs: readonly LosslessNode[]): readonly FieldCodePiece[] | undefined {
  const open: OpenField[] = [];
  for (const part of runs.flatMap(run => elements(run))) {
    if (localName(part) === 'rPr') continue;
    const mark = localName(part) === 'fldChar' ? attribute(part, 'fldCharType') : undefined;
    const field = open.at(-1);
    if (mark === 'begin') open.push({ code: [], result: '', isSeparated: false });
    else if (!field) return undefined;
    else if (mark === 'separate') {
      if (open.length === 1) return field.code;
      field.isSeparated = true;
    } else if (mark === 'end') {
      if (open.length === 1) return field.code;
      open.pop();
      open.at(-1)!.code.push({ code: field.code, result: field.result });
    } else if (field.isSeparated) field.result += codeText(part) || partText(part);
    else addText(field.code, codeText(part));
  }
  return open[0]?.code;
}

const runsIn = (node: LosslessNode): readonly LosslessNode[] =>
  hasLocalName(node, 'r') ? [node] : elements(node).flatMap(runsIn);

function addText(code: FieldCodePiece[], text: string): void {
  const last = code.at(-1);
  if (typeof last === 'string') code[code.length - 1] = last + text;
  else if (text !== '') code.push(text);
}

/** As a person types it: fields within the code stand in braces. */
export const bracedCode = (pieces: readonly FieldCodePiece[]): string =>
  pieces.map(piece => (typeof piece === 'string' ? piece : `{ ${bracedCode(piece.code).trim()} }`)).join('');

/** Runs for a typed code; braces make fields of their own, which have no result yet. */
export function codeRuns(text: string, look: LosslessNode | undefined, prefix: string): LosslessNode[] {
  const mark = (type: string) =>
    runOf(create(`${prefix}:fldChar`, { [`${prefix}:fldCharType`]: type }), look, prefix);
  return text.split(/([{}])/).flatMap(piece => {
    if (piece === '{') return mark('begin');
    return piece === '}' ? mark('end') : plainCodeRuns(piece, look, prefix);
  });
}

/** Runs for a code without fields in it, in which braces are signs as others. */
export const plainCodeRuns = (text: string, look: LosslessNode | undefined, prefix: string): LosslessNode[] =>
  text
    .split(/([\r\n])/)
    .filter(piece => piece !== '')
    .map(piece =>
      runOf(
        /[\r\n]/.test(piece)
          ? create(`${prefix}:cr`)
          : create(`${prefix}:instrText`, { 'xml:space': 'preserve' }, [escapeText(piece)]),
        look,
        prefix,
      ),
    );

const runOf = (child: LosslessNode, look: LosslessNode | undefined, prefix: string): LosslessNode =>
  create(`${prefix}:r`, {}, [...(look ? [cloneTree(look)] : []), child]);

/** Whether each brace has its other one. */
export function isBalanced(text: string): boolean {
  let depth = 0;
  for (const sign of text) {
    if (sign === '{') depth++;
    if (sign === '}' && --depth < 0) return false;
  }
  return depth === 0;
}

export const lookOf = (run: LosslessNode | undefined): LosslessNode | undefined => first(run, 'rPr');
