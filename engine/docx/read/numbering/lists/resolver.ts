// Counts the lists of one document in reading order and gives each numbered paragraph its label.
import { child, children, numberAttr, type XmlNode } from '#core/xml/node.ts';
import type { Font } from '#docx/model/font.ts';
import type { ListNumberTexts } from '#docx/model/paragraph.ts';
import { contentKey } from '#docx/read/again/node-keys.ts';
import { drawnSymbols } from '#docx/read/fonts/symbol-fonts.ts';
import type { WordFont } from '#docx/read/fonts/word-font.ts';
import { valOf } from '#docx/read/markup.ts';
import { type LabelSource, labelParts, listNumbers } from './labels.ts';
import { LEVELS, ListDefinitions, levelFormat, showsCounter } from './levels.ts';
import type { PictureBullet } from './picture-bullets.ts';

/** What a numbered paragraph shows before its text. */
export interface ResolvedListNumber {
  /** Empty where the level draws nothing. */
  readonly marker: string;
  readonly value: number;
  readonly numbers: ListNumberTexts;
  readonly suffix: 'tab' | 'space' | 'nothing';
  readonly picture?: PictureBullet;
  readonly font: Font;
  readonly format: string;
  /** Where the label stands at its place: `left`, `center` or `right`. */
  readonly alignment: string;
  /** The level's definition, whose paragraph properties the paragraph takes. */
  readonly definition: XmlNode;
}

export interface NumberingHost {
  /** The font of a label: the level's run properties over the paragraph mark's font. */
  readonly markerFont: (base: WordFont, props: readonly (XmlNode | undefined)[]) => Font;
  readonly pictureBullet: (id: string) => PictureBullet | undefined;
}

/** The counters of all lists at one place of the document; a copy that later counting leaves alone. */
export interface NumberingState {
  readonly root: XmlNode | undefined;
  /** By `<owner>:<level>`; the owner is an abstract definition, or a list that starts anew. */
  readonly counters: ReadonlyMap<string, number>;
}

interface LabelTexts {
  readonly text: string;
  readonly numbers: ListNumberTexts;
}

const MOST_TEXTS = 50_000;

/** What labels say, by their list and counters: for as long as neither the lists nor the styles change. */
const labelTexts = new WeakMap<
  XmlNode,
  { readonly styles: XmlNode | undefined; readonly texts: Map<string, LabelTexts> }
>();

export class NumberingResolver {
  readonly lists: ListDefinitions | undefined;
  readonly #styles: XmlNode | undefined;
  readonly #host: NumberingHost;
  #counters = new Map<string, number>();
  readonly #owners = new Map<string, string>();

  constructor(root: XmlNode | undefined, styles: XmlNode | undefined, host: NumberingHost) {
    this.lists = root && new ListDefinitions(root, styles);
    this.#styles = styles;
    this.#host = host;
  }

  /** Counts one paragraph and gives its label; nothing when the list doesn't number it. */
  resolve(numId: string, level: number, baseFont: WordFont): ResolvedListNumber | undefined {
    const lists = this.lists;
    if (lists === undefined || level < 0 || level >= LEVELS) return undefined;
    const { definition, abstractLevel } = lists.readLevel(numId, level);
    if (definition === undefined) return undefined;
    const owner = this.#ownerOf(numId);
    const value = this.#advance(numId, owner, level);
    const source: LabelSource = {
      level: each => lists.readLevel(numId, each).definition,
      counter: each => this.#counters.get(`${owner}:${each}`) ?? this.#start(numId, each),
    };
    const counters = Array.from({ length: level }, (_, above) => source.counter(above));
    const { text, numbers } = this.#texts([numId, level, ...counters, value].join(' '), () => {
      const parts = labelParts(definition, source);
      return { text: parts.map(part => part.text).join(''), numbers: listNumbers(parts, level, source) };
    });
    const pictureId = valOf(definition, 'lvlPicBulletId');
    const picture = pictureId === undefined ? undefined : this.#host.pictureBullet(pictureId);
    const suffix = valOf(definition, 'suff');
    const inherited = child(abstractLevel, 'rPr');
    const own = child(definition, 'rPr');
    const font = this.#host.markerFont(baseFont, inherited === own ? [own] : [inherited, own]);
    return {
      marker: drawnSymbols(text, font),
      value,
      numbers,
      suffix: suffix === 'space' || suffix === 'nothing' ? suffix : 'tab',
      ...(picture && { picture }),
      font,
      format: levelFormat(definition),
      alignment: valOf(definition, 'lvlJc') ?? 'left',
      definition,
    };
  }

  /** Behind a new item, each label is one that the item before showed until now. */
  #texts(key: string, make: () => LabelTexts): LabelTexts {
    const { root } = this.lists!;
    const styles = this.#styles;
    let known = labelTexts.get(root);
    if (!known || known.styles !== styles || known.texts.size > MOST_TEXTS)
      labelTexts.set(root, (known = { styles, texts: new Map() }));
    let texts = known.texts.get(key);
    if (!texts) known.texts.set(key, (texts = make()));
    return texts;
  }

  /** Lists of one abstract definition count together, but for those that are told to start anew. */
  #ownerOf(numId: string): string {
    let owner = this.#owners.get(numId);
    if (owner === undefined) {
      const restarts = children(this.lists?.num(numId), 'lvlOverride').some(
        override => child(override, 'startOverride') !== undefined,
      );
      owner = restarts ? `num ${numId}` : `abstract ${this.lists?.abstractIdOf(numId) ?? ''}`;
      this.#owners.set(numId, owner);
    }
    return owner;
  }

  #advance(numId: string, owner: string, level: number): number {
    const key = `${owner}:${level}`;
    const last = this.#counters.get(key);
    const value = last === undefined ? this.#start(numId, level) : last + 1;
    this.#counters.set(key, value);
    for (const deeper of this.lists!.restartedBelow(numId, level))
      this.#counters.delete(`${owner}:${deeper}`);
    return value;
  }

  #start(numId: string, level: number): number {
    const { override, definition } = this.lists!.readLevel(numId, level);
    const own = numberAttr(child(override, 'startOverride'), 'val');
    // Lists that begin with 0 say nothing.
    return own ?? numberAttr(child(definition, 'start'), 'val', 0);
  }

  state(): NumberingState {
    return { root: this.lists?.root, counters: new Map(this.#counters) };
  }

  /** Counts on from a state; `false`, and nothing changed, for a state of another numbering part. */
  restore(state: NumberingState): boolean {
    if (state.root !== this.lists?.root) return false;
    this.#counters = new Map(state.counters);
    return true;
  }

  /** Whether two states differ at most in lists that show no counter. */
  alikeButUncounted(a: NumberingState, b: NumberingState): boolean {
    const root = this.lists?.root;
    if (a.root !== root || b.root !== root) return false;
    const covers = (one: NumberingState, other: NumberingState) =>
      [...one.counters].every(([key, value]) => other.counters.get(key) === value || this.#isUncounted(key));
    return covers(a, b) && covers(b, a);
  }

  #isUncounted(key: string): boolean {
    const [kind, id] = key.slice(0, key.lastIndexOf(':')).split(' ') as [string, string];
    const abstractId = kind === 'num' ? this.lists?.abstractIdOf(id) : id;
    return abstractId !== undefined && abstractId !== '' && this.lists!.uncountedAbstract(abstractId);
  }
}

/** Whether two answers show the same; a counter that isn't shown doesn't count. */
export function sameNumbering(a: ResolvedListNumber | undefined, b: ResolvedListNumber | undefined): boolean {
  if (a === b) return true;
  if (a === undefined || b === undefined) return false;
  const counts = showsCounter(a.definition) || showsCounter(b.definition);
  return (
    a.marker === b.marker &&
    (a.value === b.value || !counts) &&
    a.suffix === b.suffix &&
    a.format === b.format &&
    a.alignment === b.alignment &&
    (a.definition === b.definition || contentKey(a.definition) === contentKey(b.definition)) &&
    (a.font === b.font || JSON.stringify(a.font) === JSON.stringify(b.font)) &&
    (a.numbers === b.numbers || JSON.stringify(a.numbers) === JSON.stringify(b.numbers)) &&
    (a.picture === b.picture || JSON.stringify(a.picture) === JSON.stringify(b.picture))
  );
}
