// A canvas context of Node.js that answers from memory how text is set: asking the canvas itself takes nearly as long as
// drawing a word, and keeps it from gathering what is drawn.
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

/** Told under this name as it was given: the canvas reads colors in a form of its own. */
const givenFill = 'given fill';

/** The same context; it is to be used by nobody who changes these settings past it. */
export function withRememberedSettings(context: PaintContext): PaintContext {
  const prototype = Object.getPrototypeOf(context);
  let known = unknown;
  const outer: Settings[] = [];
  for (const name of remembered) {
    const own = Object.getOwnPropertyDescriptor(prototype, name)!;
    Object.defineProperty(context, name, {
      get() {
        if (!(name in known)) known = { ...known, [name]: own.get!.call(context) };
        return known[name];
      },
      set(value: unknown) {
        own.set!.call(context, value);
        // A font brings others of these settings along, and each is told in another form than it was given.
        if (name === 'font') known = { [givenFill]: known[givenFill] };
        else {
          const { [name]: _, ...others } = known;
          known = others;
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
  return Object.assign(context, {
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
