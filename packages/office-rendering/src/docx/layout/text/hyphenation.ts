// Where words may break at the end of a line. The patterns of a language are loaded when a document first needs them.
import type { WordDocumentModel } from '#docx/model/document.ts';
import type { WordParagraph } from '#docx/model/paragraph.ts';

interface Patterns {
  readonly hyphenateSync: (text: string, options?: { readonly hyphenChar?: string }) => string;
}

type Load = () => Promise<{ readonly default: Patterns }>;

/** By language, with the region where it matters. */
const loaders: Readonly<Record<string, Load>> = {
  'en-us': () => import('hyphen/en-us/index.js'),
  'en-gb': () => import('hyphen/en-gb/index.js'),
  de: () => import('hyphen/de/index.js'),
  fr: () => import('hyphen/fr/index.js'),
  es: () => import('hyphen/es/index.js'),
  it: () => import('hyphen/it/index.js'),
  pt: () => import('hyphen/pt/index.js'),
  nl: () => import('hyphen/nl/index.js'),
  sv: () => import('hyphen/sv/index.js'),
  da: () => import('hyphen/da/index.js'),
  nb: () => import('hyphen/nb/index.js'),
  fi: () => import('hyphen/fi/index.js'),
  pl: () => import('hyphen/pl/index.js'),
  cs: () => import('hyphen/cs/index.js'),
  hu: () => import('hyphen/hu/index.js'),
  ru: () => import('hyphen/ru/index.js'),
  uk: () => import('hyphen/uk/index.js'),
  tr: () => import('hyphen/tr/index.js'),
};

const loaded = new Map<string, Patterns['hyphenateSync']>();
const pending = new Map<string, Promise<void>>();

/** The key of a language's patterns; nothing for languages without any. */
function patternKey(language: string): string | undefined {
  const tag = language.toLowerCase();
  if (Object.hasOwn(loaders, tag)) return tag;
  const main = tag.split('-')[0]!;
  if (main === 'en') return /^en-(au|nz|ie|za|in)$/.test(tag) ? 'en-gb' : 'en-us';
  return Object.hasOwn(loaders, main) ? main : undefined;
}

/** A load that fails is tried again the next time. */
function load(key: string): Promise<void> {
  let task = pending.get(key);
  if (!task) {
    task = loaders[key]!().then(
      module => void loaded.set(key, module.default.hyphenateSync),
      () => void pending.delete(key),
    );
    pending.set(key, task);
  }
  return task;
}

/**
 * Loads what the document's words need to be broken by; until then they stay whole. Answers whether pages that were
 * laid out before have become old.
 */
export async function readyHyphenation(doc: WordDocumentModel): Promise<boolean> {
  if (!doc.autoHyphenation) return false;
  const languages = new Set([doc.defaultLanguage ?? 'en-US']);
  for (const block of doc.blocks) {
    if (block.kind === 'paragraph')
      for (const run of block.runs) if (run.language) languages.add(run.language);
  }
  const keys = new Set([...languages].map(patternKey).filter(key => key !== undefined && !loaded.has(key)));
  await Promise.all([...keys].map(key => load(key!)));
  return keys.size > 0;
}

/** Rises as languages are loaded: lines broken before may break elsewhere since. */
export const hyphenationGeneration = (): number => loaded.size;

export type HyphenationSettings = Pick<
  WordDocumentModel,
  'autoHyphenation' | 'hyphenateCaps' | 'hyphenationZone' | 'consecutiveHyphenLimit' | 'defaultLanguage'
>;

/** Shorter ends of a word don't go on a line of their own. */
const LEAST_END = 2;

/** The places at which a paragraph's words may break; nothing where they mustn't. */
export function hyphenator(
  { style, runs }: WordParagraph,
  settings: HyphenationSettings,
): ((word: string) => readonly number[]) | undefined {
  if (!settings.autoHyphenation || style.suppressAutoHyphens) return undefined;
  const language = runs.find(run => run.language)?.language ?? settings.defaultLanguage ?? 'en-US';
  const hyphenate = loaded.get(patternKey(language) ?? '');
  if (!hyphenate) return undefined;
  return word => {
    const isCapitals = word === word.toUpperCase() && word !== word.toLowerCase();
    if (isCapitals && !settings.hyphenateCaps) return [];
    const points: number[] = [];
    let at = 0;
    for (const part of hyphenate(word, { hyphenChar: '\u00ad' }).split('\u00ad')) {
      at += part.length;
      if (word.length - at >= LEAST_END) points.push(at);
    }
    return points;
  };
}
