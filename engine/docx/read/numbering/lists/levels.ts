// The definitions of a document's lists: what each list (`num`) shows at each of its nine levels.
import { attr, attrIfAny, child, children, numberAttr, type XmlNode } from '#core/xml/node.ts';
import { isOn, valOf } from '#docx/read/markup.ts';
import { numberingStyleNumId } from './style-chain.ts';

type Maybe = XmlNode | undefined;

export const LEVELS = 9;

export interface LevelDefinitions {
  readonly num: Maybe;
  /** The abstract definition that holds the levels, after links to numbering styles. */
  readonly abstract: Maybe;
  readonly override: Maybe;
  /** The level in force: the override's own, else the abstract one. */
  readonly definition: Maybe;
  readonly abstractLevel: Maybe;
}

/** A numbering part's lists by id, read once for each tree. */
export class ListDefinitions {
  readonly root: XmlNode;
  readonly #styles: Maybe;
  readonly #nums: ReadonlyMap<string, XmlNode>;
  readonly #abstracts: ReadonlyMap<string, XmlNode>;
  readonly #levels = new Map<string, LevelDefinitions>();
  readonly #restarted = new Map<string, readonly number[]>();
  readonly #uncounted = new Map<string, boolean>();

  constructor(root: XmlNode, styles: Maybe) {
    this.root = root;
    this.#styles = styles;
    this.#nums = byId(children(root, 'num'), 'numId');
    this.#abstracts = byId(children(root, 'abstractNum'), 'abstractNumId');
  }

  num(numId: string): Maybe {
    return this.#nums.get(numId);
  }

  /** The abstract definition that a list refers to itself, whoever holds its levels. */
  abstractIdOf(numId: string): string | undefined {
    return valOf(this.num(numId), 'abstractNumId');
  }

  /** Follows links to numbering styles until a definition holds its own levels; a circle ends where it closes. */
  levelsAbstract(abstract: Maybe): Maybe {
    const seen = new Set<XmlNode>();
    let held = abstract;
    while (held !== undefined && !seen.has(held)) {
      seen.add(held);
      const link = valOf(held, 'numStyleLink');
      if (link === undefined) return held;
      const numId = numberingStyleNumId(this.#styles, link);
      const next = numId === undefined ? undefined : this.#abstracts.get(this.abstractIdOf(numId) ?? '');
      if (next === undefined) return held;
      held = next;
    }
    return held;
  }

  readLevel(numId: string, level: number): LevelDefinitions {
    const key = `${numId}:${level}`;
    let found = this.#levels.get(key);
    if (found === undefined) this.#levels.set(key, (found = this.#readLevel(numId, String(level))));
    return found;
  }

  #readLevel(numId: string, level: string): LevelDefinitions {
    const num = this.num(numId);
    const abstract = this.levelsAbstract(this.#abstracts.get(this.abstractIdOf(numId) ?? ''));
    const override = children(num, 'lvlOverride').find(each => attr(each, 'ilvl') === level);
    const abstractLevel = children(abstract, 'lvl').find(each => attr(each, 'ilvl') === level);
    return { num, abstract, override, abstractLevel, definition: child(override, 'lvl') ?? abstractLevel };
  }

  /** The level of a list that a paragraph style is linked to. */
  styleLinkedLevel(numId: string, styleId: string): number | undefined {
    const { abstract } = this.readLevel(numId, 0);
    const level = children(abstract, 'lvl').find(each => valOf(each, 'pStyle') === styleId);
    return numberAttr(level, 'ilvl');
  }

  /** The deeper levels that start anew once `level` is used. */
  restartedBelow(numId: string, level: number): readonly number[] {
    const key = `${numId}:${level}`;
    let found = this.#restarted.get(key);
    if (found === undefined) {
      found = Array.from({ length: LEVELS - level - 1 }, (_, index) => level + 1 + index).filter(deeper => {
        const restart = child(this.readLevel(numId, deeper).definition, 'lvlRestart');
        return restart === undefined || level < numberAttr(restart, 'val', 0);
      });
      this.#restarted.set(key, found);
    }
    return found;
  }

  /** Whether no list of an abstract definition ever shows a counter. */
  uncountedAbstract(abstractNumId: string): boolean {
    let found = this.#uncounted.get(abstractNumId);
    if (found === undefined) this.#uncounted.set(abstractNumId, (found = this.#isUncounted(abstractNumId)));
    return found;
  }

  #isUncounted(abstractNumId: string): boolean {
    const abstract = this.levelsAbstract(this.#abstracts.get(abstractNumId));
    if (abstract === undefined) return false;
    if (children(abstract, 'lvl').some(showsCounter)) return false;
    return ![...this.#nums.values()].some(
      num =>
        valOf(num, 'abstractNumId') === abstractNumId &&
        children(num, 'lvlOverride').some(override => child(override, 'lvl') !== undefined),
    );
  }
}

/** How a level writes its number; a pattern such as `001, 002, 003, ...` says how many digits it has. */
export function levelFormat(level: Maybe): string {
  // Patterns are newer than the element, so older programs have another one to fall back to.
  const newer = child(child(child(level, 'AlternateContent'), 'Choice'), 'numFmt');
  const format = newer ?? child(level, 'numFmt');
  return attrIfAny(format, 'format') ?? attr(format, 'val', 'decimal');
}

/** Whether a level's label holds a number at all. */
export function showsCounter(level: Maybe): boolean {
  const format = levelFormat(level);
  return level !== undefined && format !== 'bullet' && format !== 'none';
}

/** Whether the level writes the numbers of all levels in decimal digits. */
export const isLegal = (level: Maybe): boolean => isOn(child(level, 'isLgl'));

function byId(nodes: readonly XmlNode[], name: string): ReadonlyMap<string, XmlNode> {
  const found = new Map<string, XmlNode>();
  for (const node of nodes) {
    const id = attr(node, name);
    if (!found.has(id)) found.set(id, node);
  }
  return found;
}
