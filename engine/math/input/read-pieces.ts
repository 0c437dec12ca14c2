// What was read of a formula so far. Signs take from its end what they belong to.
import { elements } from '#core/lossless/find.ts';
import { localName } from '#core/lossless/node.ts';
import { type Piece, unbracketed } from './formula.ts';
import { productAtEnd } from './products.ts';
import { functionAtEnd } from './symbols.ts';

/** Nothing is built within more structures than that: documents bear only so many elements within each other. */
export const deepest = 40;

export class ReadPieces {
  readonly #all: Piece[] = [];
  readonly #hasComma: boolean;

  /** Whether numbers may have a comma before their decimals. */
  constructor(hasComma: boolean) {
    this.#hasComma = hasComma;
  }

  get all(): readonly Piece[] {
    return this.#all;
  }

  /** Neighboring texts of one look are one. */
  put(piece: Piece): void {
    const last = this.#all.at(-1);
    const isText = piece.kind === 'text' && last?.kind === 'text' && piece.look === last.look;
    if (isText) this.#all[this.#all.length - 1] = { ...last, text: last.text + piece.text };
    else this.#all.push(piece);
  }

  text(text: string): void {
    this.put({ kind: 'text', text });
  }

  /** Whether the last thing is a function's name, also with scripts, that is applied to nothing yet. */
  get endsInFunction(): boolean {
    const last = this.#all.at(-1);
    if (last?.kind === 'text') return last.look !== 'words' && functionAtEnd(last.text) !== undefined;
    const [base] = last?.kind === 'structure' && isScripted(last.name) ? last.parts[0]![1] : [];
    return base?.kind === 'text' && base.look === 'upright';
  }

  get endsInScripts(): boolean {
    return this.#all.at(-1)?.kind === 'structure';
  }

  /** Whether that is a name with something below it, such as a limit: it applies to a fraction as a whole. */
  get endsInLimit(): boolean {
    const last = this.#all.at(-1);
    return last?.kind === 'structure' && last.name === 'limLow';
  }

  /** Takes what a sign belongs to from the end of what was read: one letter, or a function's whole name. */
  takeBase(pattern = /.$/su): Piece | undefined {
    const last = this.#all.at(-1);
    if (last && depthOf(last) >= deepest) return undefined;
    if (last?.kind !== 'text' || last.look) return this.#all.pop();
    const name = functionAtEnd(last.text);
    const taken = name ?? pattern.exec(last.text)?.[0];
    if (!taken) return undefined;
    const rest = last.text.slice(0, last.text.length - taken.length);
    if (rest) this.#all[this.#all.length - 1] = { ...last, text: rest };
    else this.#all.pop();
    return { kind: 'text', text: taken, ...(name && { look: 'upright' }) };
  }

  /**
   * Takes all that stands together from the end of what was read: fractions and sums only by themselves, and what is marked
   * as a group as it is.
   */
  takeProduct(): readonly Piece[] | undefined {
    const taken: Piece[] = [];
    for (let last = this.#all.at(-1); last; last = this.#all.at(-1)) {
      if ((taken.length > 0 && standsAlone(last)) || depthOf(last) >= deepest) break;
      if (last.kind === 'text' && last.look !== 'words') {
        const text = productAtEnd(last.text, this.#hasComma);
        const rest = last.text.slice(0, last.text.length - text.length);
        if (text) taken.unshift({ ...last, text });
        if (rest) {
          this.#all[this.#all.length - 1] = { ...last, text: rest };
          break;
        }
      } else taken.unshift(last);
      this.#all.pop();
      if (taken.length === 1 && (last.kind === 'group' || standsAlone(last))) break;
    }
    return taken.length > 0 ? unbracketed(taken) : undefined;
  }
}

/** How many structures stand within each other. */
function depthOf(piece: Piece): number {
  if (piece.kind === 'group') return Math.max(0, ...piece.content.map(depthOf));
  if (piece.kind !== 'structure') return 0;
  const inside = [...piece.parts.map(([, content]) => content), ...(piece.rows ?? []).flat()];
  return 1 + Math.max(0, ...inside.flat().map(depthOf));
}

const isScripted = (name: string): boolean => /^(?:s(?:Sub|Sup|SubSup)|lim(?:Low|Upp))$/.test(name);

/** Fractions, sums and words before a blank are no factors of what stands behind them. */
function standsAlone(piece: Piece): boolean {
  if (piece.kind === 'text') return piece.text.endsWith(' ');
  if (piece.kind === 'structure') return /^(?:f|nary)$/.test(piece.name);
  if (piece.kind === 'group') return false;
  const text = elements(piece.node, 't').at(-1)?.children.at(-1);
  return /^(?:f|nary)$/.test(localName(piece.node)) || (typeof text === 'string' && text.endsWith(' '));
}
