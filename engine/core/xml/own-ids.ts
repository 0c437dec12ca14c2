// Many programs give several shapes of a slide or worksheet one id, or none. Edits name a shape by its id, so each gets its
// own.
import { BROKEN, EMPTY, END, START, XmlTokens } from './tokens.ts';

const identity = /<(?:[\w.-]+:)?cNvPr(?=[\s/>])([^>]*)/g;
const idIn = /\sid\s*=\s*["']\s*(-?\d+)\s*["']/;
const highest = 2 ** 31 - 1;

/** A quick look, so that sound parts are never taken apart; NaN stands for a shape without an id. */
function idsOf(text: string): readonly number[] {
  return Array.from(text.matchAll(identity), ([, attributes]) =>
    Number(idIn.exec(attributes!)?.[1] ?? Number.NaN),
  );
}

/**
 * The text of a part in which every shape after the first with an id has another, above all in use: what else names the id
 * means the first. The two forms of one shape in an `AlternateContent` share theirs by right.
 */
export function withOwnShapeIds(text: string): string {
  const ids = idsOf(text);
  if (!ids.some(Number.isNaN) && new Set(ids).size === ids.length) return text;
  let next = Math.max(0, ...ids.filter(id => id < highest)) + 1;
  const used = new Set<number>();
  let mended = '';
  let done = 0;
  /** For each open `AlternateContent`, the new ids of shapes in it by their old ones. */
  const alternates: Map<number, number>[] = [];
  let fallbacks = 0;
  const ownId = (id: number): number => {
    const renamed = alternates.at(-1);
    if (fallbacks > 0) return renamed?.get(id) ?? id;
    const own = Number.isNaN(id) || used.has(id) ? next++ : id;
    used.add(own);
    if (own !== id) renamed?.set(id, own);
    return own;
  };
  const tokens = new XmlTokens(text);
  for (let kind = tokens.next(); kind; kind = tokens.next()) {
    if (kind === BROKEN) return text;
    if (kind !== START && kind !== EMPTY && kind !== END) continue;
    const name = text.slice(tokens.start + (kind === END ? 2 : 1), tokens.nameEnd);
    const local = name.slice(name.indexOf(':') + 1);
    if (local === 'Fallback' && kind !== EMPTY) fallbacks += kind === START ? 1 : -1;
    else if (local === 'AlternateContent' && kind === START) alternates.push(new Map());
    else if (local === 'AlternateContent' && kind === END) alternates.pop();
    else if (local === 'cNvPr' && kind !== END) {
      const place = idPlace(tokens);
      const id = place ? Number(text.slice(...place).trim() || Number.NaN) : Number.NaN;
      const own = ownId(Number.isInteger(id) ? id : Number.NaN);
      if (own === id || Number.isNaN(own)) continue;
      const [start, end] = place ?? [tokens.nameEnd, tokens.nameEnd];
      mended += text.slice(done, start) + (place ? String(own) : ` id="${own}"`);
      done = end;
    }
  }
  return mended + text.slice(done);
}

/** Where the value of a tag's id lies. */
function idPlace({ text, attributes, attributesLength }: XmlTokens): readonly [number, number] | undefined {
  for (let at = 0; at < attributesLength; at += 4)
    if (text.slice(attributes[at], attributes[at + 1]) === 'id')
      return [attributes[at + 2]!, attributes[at + 3]!];
  return undefined;
}
