// What typed formulas are read into, and the markup that comes of it.
import { cloneTree, creator } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { type LosslessNode, localName } from '#core/lossless/node.ts';
import { setProperty } from '#core/lossless/properties.ts';
import { escapeText } from '#core/xml/entities.ts';
import type { MathLetters } from '#math/model/letters.ts';

export type Piece = TextPiece | NodePiece | GroupPiece | StructurePiece;

export interface TextPiece {
  readonly kind: 'text';
  readonly text: string;
  /** Upright letters, such as those of a function's name, or words that are no formula. */
  readonly look?: 'upright' | 'words';
}

/** A structure that was there before. */
export interface NodePiece {
  readonly kind: 'node';
  readonly node: LosslessNode;
}

/** Belongs together without showing that. */
export interface GroupPiece {
  readonly kind: 'group';
  readonly content: readonly Piece[];
}

export interface StructurePiece {
  readonly kind: 'structure';
  /** The name of its element. */
  readonly name: string;
  /** Flags are true. */
  readonly properties?: Readonly<Record<string, string | true>>;
  /** Its argument elements in their order. */
  readonly parts: readonly (readonly [name: string, content: readonly Piece[]])[];
  /** Of a matrix, in the place of its parts. */
  readonly rows?: readonly (readonly (readonly Piece[])[])[];
}

export const structure = (
  name: string,
  parts: StructurePiece['parts'],
  properties?: StructurePiece['properties'],
): StructurePiece => ({ kind: 'structure', name, parts, ...(properties && { properties }) });

/** The text, and that of whatever stands behind it, as one piece as far as it looks alike. */
function joinedTexts(pieces: readonly Piece[]): readonly Piece[] {
  const joined: Piece[] = [];
  for (const piece of pieces.flatMap(each => (each.kind === 'group' ? joinedTexts(each.content) : [each]))) {
    const last = joined.at(-1);
    if (piece.kind === 'text' && last?.kind === 'text' && last.look === piece.look)
      joined[joined.length - 1] = { ...last, text: last.text + piece.text };
    else joined.push(piece);
  }
  return joined;
}

/** How a formula is written: with which letters, and the prefix of its own elements. */
export interface MathWriting {
  readonly letters: MathLetters;
  readonly prefix?: string;
  /** Gives letters the looks that they had before; the run has the new ones. */
  readonly keep?: (run: LosslessNode, piece: TextPiece) => readonly LosslessNode[];
}

/** The markup of a formula: runs and structures, without the equation around them. */
export function writtenPieces(
  pieces: readonly Piece[],
  { letters, prefix = 'm', keep = run => [run] }: MathWriting,
): LosslessNode[] {
  const make = creator(prefix);
  const content = (all: readonly Piece[]) => joinedTexts(all).flatMap(write);
  const write = (piece: Piece): readonly LosslessNode[] => {
    if (piece.kind === 'group') return content(piece.content);
    if (piece.kind === 'node') return [cloneTree(piece.node)];
    return piece.kind === 'text' ? keep(writeText(piece), piece) : [writeStructure(piece)];
  };
  const writeText = ({ text, look }: TextPiece) => {
    const style = look ? (letters.style ? 'b' : 'p') : letters.style;
    const own = look === 'words' ? [make('nor')] : style ? [make('sty', { val: style })] : [];
    const stored = look === 'words' ? text : letters.stored(text, style);
    const written = make('t', {}, [escapeText(stored)]);
    if (text !== text.trim()) written.open = `<${prefix}:t xml:space="preserve">`;
    return make('r', {}, [
      ...(own.length > 0 ? [make('rPr', {}, own)] : []),
      ...letters.run().map(cloneTree),
      written,
    ]);
  };
  const writeStructure = ({ name, properties = {}, parts, rows }: StructurePiece) => {
    const look = make(`${name}Pr`);
    for (const [key, value] of Object.entries(properties))
      setProperty(look, `${prefix}:${key}`, value === true ? {} : { [`${prefix}:val`]: value });
    if (rows) look.children.push(columnsOf(Math.max(1, ...rows.map(row => row.length))));
    look.children.push(make('ctrlPr', {}, letters.control().map(cloneTree)));
    const cells = (row: readonly (readonly Piece[])[]) =>
      make(
        'mr',
        {},
        row.map(cell => make('e', {}, content(cell))),
      );
    const inner = rows ? rows.map(cells) : parts.map(([part, all]) => make(part, {}, content(all)));
    return make(name, {}, [look, ...inner]);
  };
  const columnsOf = (count: number) => {
    const column = make('mcPr', {}, [make('count', { val: count }), make('mcJc', { val: 'center' })]);
    return make('mcs', {}, [make('mc', {}, [column])]);
  };
  return content(pieces);
}

/** The content of ordinary brackets that were read or built up before; nothing for anything else. */
export function inBrackets(piece: Piece): readonly Piece[] | undefined {
  if (piece.kind === 'structure') {
    const isPlain = piece.name === 'd' && !piece.properties && piece.parts.length === 1;
    return isPlain ? piece.parts[0]![1] : undefined;
  }
  if (piece.kind !== 'node' || localName(piece.node) !== 'd') return undefined;
  const properties = elements(first(piece.node, 'dPr') ?? piece.node).map(localName);
  const [argument, ...others] = elements(piece.node, 'e');
  if (!argument || others.length > 0 || properties.some(each => /Chr$/.test(each))) return undefined;
  return elements(argument).map(node => ({ kind: 'node', node }));
}

/** Without the brackets that stand around all of it: they only say how far it reaches. */
export function unbracketed(pieces: readonly Piece[]): readonly Piece[] {
  const [only, ...others] = pieces;
  if (!only || others.length > 0) return pieces;
  return only.kind === 'group' ? only.content : (inBrackets(only) ?? pieces);
}

/** What a group holds, or the piece itself. */
export const contentOf = (piece: Piece): readonly Piece[] =>
  piece.kind === 'group' ? piece.content : [piece];
