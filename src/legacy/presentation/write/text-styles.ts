// What texts look like that say nothing themselves: by the kind of text, and by its level.
import type { LevelLook, MasterStyle, ParagraphLook } from '#legacy/presentation/read/text-looks.ts';

/** Kinds of text by their numbers. */
export const textKind = {
  title: 0,
  body: 1,
  notes: 2,
  other: 4,
  centeredBody: 5,
  centeredTitle: 6,
  halfBody: 7,
  quarterBody: 8,
} as const;

/** A kind that says only how it differs from another one. */
const bases: Readonly<Record<number, number>> = { 5: 1, 6: 0, 7: 1, 8: 1 };

export const isVariantOf = (kind: number, base: number): boolean => bases[kind] === base;

const levels = [0, 1, 2, 3, 4] as const;

/** A number of these per level; the last one goes on. */
const usualSizes: Readonly<Record<number, readonly number[]>> = {
  [textKind.title]: [44],
  [textKind.body]: [32, 28, 24, 20, 20],
  [textKind.notes]: [12],
};

function usualLevel(kind: number, level: number): LevelLook {
  const sizes = usualSizes[kind] ?? [18];
  const size = sizes[level] ?? sizes.at(-1)!;
  const char = { size, color: `theme:${kind === textKind.title ? 'tx2' : 'tx1'}` };
  if (kind === textKind.title) return { para: { align: 'ctr', bullet: { on: false } }, char };
  if (kind !== textKind.body) return { para: { align: 'l', bullet: { on: false } }, char };
  const step = level * 400_050;
  return {
    para: {
      align: 'l',
      marginLeft: 342_900 + step,
      firstLine: step + (level > 0 ? 57_150 : 0),
      bullet: { on: true, char: '•' },
      spaceBefore: { percent: 20 },
    },
    char,
  };
}

const joinedPara = (under: ParagraphLook, over: ParagraphLook): ParagraphLook => ({
  ...under,
  ...over,
  ...((under.bullet || over.bullet) && { bullet: { ...under.bullet, ...over.bullet } }),
});

const joined = (under: LevelLook, over: LevelLook | undefined): LevelLook =>
  over ? { para: joinedPara(under.para, over.para), char: { ...under.char, ...over.char } } : under;

/** The style of a kind with everything that it takes over: from the level before, and from the kind that it goes by. */
export class TextStyles {
  readonly #own: ReadonlyMap<number, MasterStyle>;
  readonly #known = new Map<number, readonly LevelLook[]>();

  /** `others` is how plain text looks in the whole presentation, whatever a master says of it. */
  constructor(own: ReadonlyMap<number, MasterStyle>, others: MasterStyle | undefined) {
    this.#own = others ? new Map([...own, [textKind.other, others]]) : own;
  }

  /** The five levels of a kind. */
  of(kind: number): readonly LevelLook[] {
    let known = this.#known.get(kind);
    if (!known) this.#known.set(kind, (known = this.#resolved(kind)));
    return known;
  }

  /** What a kind says itself, each level with what it takes over from those before; nothing for one that says nothing. */
  ownOf(kind: number): readonly LevelLook[] | undefined {
    const own = this.#own.get(kind);
    if (!own?.some(Boolean)) return undefined;
    const nothing: LevelLook = { para: {}, char: {} };
    return inherited(own, () => nothing);
  }

  #resolved(kind: number): readonly LevelLook[] {
    const base = bases[kind];
    const under = base === undefined ? levels.map(level => usualLevel(kind, level)) : this.of(base);
    const own = this.#own.get(kind);
    if (!own?.some(Boolean)) return under;
    // A style of its own says everything on its first level.
    return base === undefined
      ? inherited(own, level => ({ para: {}, char: { size: under[level]!.char.size ?? 18 } }))
      : levels.map(level => joined(under[level]!, inherited(own, () => ({ para: {}, char: {} }))[level]));
  }
}

function inherited(own: MasterStyle, usual: (level: number) => LevelLook): readonly LevelLook[] {
  const result: LevelLook[] = [];
  for (const level of levels) {
    const before = result[level - 1];
    result.push(joined(before ?? usual(level), own[level]));
  }
  return result;
}
