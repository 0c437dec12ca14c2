// A canvas context of Node.js that answers from memory how text is set and how wide its words are: asking the canvas
// itself takes as long as drawing a word, and keeps it from gathering what is drawn.
import { displayRevision } from '#painting/fonts/display-families.ts';
import type { PaintContext } from '#painting/text/context-font.ts';

const remembered = [
  'font',
  'fontFeatureSettings',
  'fontKerning',
  'letterSpacing',
  'direction',
  'textAlign',
] as const;

type Settings = Readonly<Record<string, unknown>>;

const unknown: Settings = {};

/** Under this name a setting is kept as it was given: the canvas tells most in a form of its own. */
const given = (name: string) => `given ${name}`;
const givenFill = given('fillStyle');

/** The words of a document repeat; what is longer seldom does. */
const wordWithBlank = /[^ ]+ ?| /g;
/** A long sheet has as many different ones as cells. */
const numeric = /^[\d.,%$€£()+-]{3,}$/;
const longestWord = 32;
const mostWords = 20_000;

/** How wide words are under each way of setting text: the canvases of a thread share their fonts. */
let widths = new Map<string, Map<string, number>>();
let measuredWords = 0;
let revision = displayRevision();

/** The words that were measured under these settings since faces last changed. */
function widthsUnder(settings: string): Map<string, number> {
  if (revision !== displayRevision() || measuredWords >= mostWords) {
    widths = new Map();
    measuredWords = 0;
    revision = displayRevision();
  }
  let words = widths.get(settings);
  if (!words) widths.set(settings, (words = new Map()));
  return words;
}

/** The same context; it is to be used by nobody who changes these settings past it. */
export function withRememberedSettings(context: PaintContext): PaintContext {
  const prototype = Object.getPrototypeOf(context);
  let known = unknown;
  const outer: Settings[] = [];
  let told = { of: unknown, text: '' };
  const settings = () => {
    if (told.of !== known) {
      const text = remembered.map(name => (context as unknown as Settings)[name]).join('|');
      told = { of: known, text };
    }
    return told.text;
  };
  for (const name of remembered) {
    const own = Object.getOwnPropertyDescriptor(prototype, name)!;
    Object.defineProperty(context, name, {
      get() {
        if (!(name in known)) known = { ...known, [name]: own.get!.call(context) };
        return known[name];
      },
      set(value: unknown) {
        if (known[given(name)] === value) return;
        own.set!.call(context, value);
        // A font brings others of these settings along.
        if (name === 'font') known = { [givenFill]: known[givenFill], [given(name)]: value };
        else {
          const { [name]: _, ...others } = known;
          known = { ...others, [given(name)]: value };
        }
      },
    });
  }
  const fill = Object.getOwnPropertyDescriptor(prototype, 'fillStyle')!;
  Object.defineProperty(context, 'fillStyle', {
    get: () => fill.get!.call(context),
    set(style: unknown) {
      if (typeof style === 'string' && known[givenFill] === style) return;
      fill.set!.call(context, style);
      known = { ...known, [givenFill]: style };
    },
  });
  const wordWidth = (word: string, known: Map<string, number>): number => {
    const before = known.get(word);
    if (before !== undefined) return before;
    if (numeric.test(word)) return numberWidth(word, known);
    const { width } = context.measureText(word);
    if (word.length <= longestWord) {
      known.set(word, width);
      measuredWords++;
    }
    return width;
  };
  /** By pairs of figures, since fonts set nothing but neighbors closer. */
  const numberWidth = (number: string, known: Map<string, number>): number => {
    let width = wordWidth(number.slice(0, 2), known);
    for (let at = 1; at < number.length - 1; at++) {
      width += wordWidth(number.slice(at, at + 2), known) - wordWidth(number[at]!, known);
    }
    return width;
  };
  return Object.assign(context, {
    widthByWords(text: string): number {
      const known = widthsUnder(settings());
      let sum = 0;
      for (const word of text.match(wordWithBlank) ?? []) sum += wordWidth(word, known);
      return sum;
    },
    save() {
      outer.push(known);
      prototype.save.call(context);
    },
    restore() {
      known = outer.pop() ?? unknown;
      prototype.restore.call(context);
    },
    reset() {
      known = unknown;
      outer.length = 0;
      prototype.reset.call(context);
    },
  });
}
