// Where colors are mixed with those beneath, the canvas puts all of a page into a form, in which readers look for no tags.
import { joinArrays } from '#core/bytes/join-arrays.ts';
import { type PaintedObjects, referenceIn } from './fonts/font-objects.ts';
import { dictionaryEnd, fromLatin1, latin1 } from './pdf-syntax.ts';

export interface PageWithContent {
  readonly body: string;
  readonly painted: Uint8Array;
}

/** What only draws a form is shorter, also unpacked. */
const longestCall = 200;

/** Their places count from the corner of what they are painted on, which a form turns over. */
const patterns = '/Pattern <<';

/** On white paper these look the same in a form and on the page. */
const safeModes = /\/BM \/(?:Normal|Multiply|Darken)\b/;

/** The page with what its form holds; nothing for one that has no such form, or would look different without it. */
export function pageWithoutForm(
  page: string,
  content: number,
  objects: PaintedObjects,
): PageWithContent | undefined {
  const length = Number(/\/Length (\d+)/.exec(objects.text(content))?.[1]);
  if (length > longestCall) return undefined;
  const drawn = /^([\d.\s-]+ cm\n)[^()]{0,100}\/(X\d+) Do\s*$/.exec(latin1(objects.stream(content)));
  if (!drawn) return undefined;
  const [, placed = '', name = ''] = drawn;
  const form = referenceIn(page, name);
  const dictionary = form === undefined ? '' : objects.text(form);
  const [own, inner] = [resourcesOf(page), resourcesOf(dictionary)];
  if (form === undefined || !dictionary.includes('/Subtype /Form') || !own || !inner) return undefined;
  if (inner.includes(patterns)) return undefined;
  const states = Array.from(inner.matchAll(/\/G\d+ (\d+) 0 R/g), state => objects.text(Number(state[1])));
  if (!states.every(state => !state.includes('/BM') || safeModes.test(state))) return undefined;
  return {
    body: page.replace(own, () => inner),
    painted: joinArrays([fromLatin1(placed), objects.stream(form)]),
  };
}

function resourcesOf(dictionary: string): string | undefined {
  const key = '/Resources ';
  const at = dictionary.indexOf(key) + key.length;
  const end = at < key.length ? undefined : dictionaryEnd(fromLatin1(dictionary), at);
  return end === undefined ? undefined : dictionary.slice(at, end);
}
