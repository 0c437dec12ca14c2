// English words that mean the same, from tables that the build makes.

/** Three long texts, whose numbers are written in base 36. */
export interface SynonymTables {
  /** Separated by semicolons; a word's place is its number. */
  readonly words: string;
  /** For each word, the numbers of its senses. */
  readonly meanings: string;
  /** Each with its part of speech (n, v, a, r) and the numbers of the words that share it. */
  readonly senses: string;
}

export interface Sense {
  readonly part: string;
  readonly synonyms: readonly string[];
}

export class Synonyms {
  readonly #words: readonly string[];
  readonly #meanings: readonly string[];
  readonly #senses: readonly string[];
  readonly #places: ReadonlyMap<string, number>;

  constructor({ words, meanings, senses }: SynonymTables) {
    this.#words = words.split(';');
    this.#meanings = meanings.split(';');
    this.#senses = senses.split(';');
    this.#places = new Map(this.#words.map((word, place) => [word.toLowerCase(), place]));
  }

  /** Also of "Houses" and "running", whose basic form is in the tables. */
  of(word: string): readonly Sense[] {
    const place = basicForms(word.trim().toLowerCase())
      .map(form => this.#places.get(form))
      .find(found => found !== undefined);
    if (place === undefined) return [];
    return this.#meanings[place]!.split(',').map(number => {
      const [part = '', ...others] = this.#senses[Number.parseInt(number, 36)]!.split(',');
      const places = others.map(each => Number.parseInt(each, 36)).filter(each => each !== place);
      return { part, synonyms: places.map(each => this.#words[each]!) };
    });
  }
}

const endings: readonly (readonly [RegExp, string])[] = [
  [/ies$/, 'y'],
  [/es$/, ''],
  [/s$/, ''],
  [/ied$/, 'y'],
  [/(.)\1(?:ed|ing)$/, '$1'],
  [/ed$/, ''],
  [/ed$/, 'e'],
  [/ing$/, ''],
  [/ing$/, 'e'],
];

const basicForms = (word: string): readonly string[] => [
  word,
  ...endings.filter(([ending]) => ending.test(word)).map(([ending, other]) => word.replace(ending, other)),
];

/** A synonym written like the word that it replaces: "HOUSE", "House", "house". */
export function writtenLike(synonym: string, word: string): string {
  if (word.length > 1 && word === word.toUpperCase()) return synonym.toUpperCase();
  return /^\p{Lu}/u.test(word) ? synonym.replace(/^./u, letter => letter.toUpperCase()) : synonym;
}

let loaded: Promise<Synonyms> | undefined;

/** Loads the tables when somebody first needs them. */
export function readySynonyms(): Promise<Synonyms> {
  loaded ??= fetch(new URL('/language/synonyms.json', location.href))
    .then(answer => answer.json())
    .then(tables => new Synonyms(tables));
  loaded.catch(() => {
    loaded = undefined;
  });
  return loaded;
}
