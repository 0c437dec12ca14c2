// The patterns by which words are divided, a set for each language; they are loaded when a document first needs them.
import type { WordBlock, WordDocumentModel } from '#docx/model/document.ts';
import { storyContent } from '#docx/model/section.ts';
import { cellContent } from '#docx/model/table.ts';
import { type Hyphenate, SOFT_HYPHEN } from './hyphens/word-points.ts';

interface Patterns {
  readonly hyphenateSync: (text: string, options?: { readonly hyphenChar?: string }) => string;
}

type Load = () => Promise<{ readonly default: Patterns }>;

const USUAL_LANGUAGE = 'en-US';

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

const loaded = new Map<string, Hyphenate>();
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
      ({ default: { hyphenateSync } }) =>
        void loaded.set(key, word => hyphenateSync(word, { hyphenChar: SOFT_HYPHEN })),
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
  const { blocks, headers, footers, sections = [], notes, textBoxes } = doc;
  const around = [...sections, { headers, footers }].flatMap(each => [
    ...Object.values(each.headers),
    ...Object.values(each.footers),
  ]);
  const languages = new Set([doc.defaultLanguage ?? USUAL_LANGUAGE]);
  addLanguages(blocks, languages);
  for (const story of new Set([...around, ...notes, ...textBoxes]))
    addLanguages(storyContent(story), languages);
  const keys = new Set([...languages].map(patternKey).filter(key => key !== undefined && !loaded.has(key)));
  await Promise.all([...keys].map(key => load(key!)));
  return keys.size > 0;
}

/** Rises as languages are loaded: lines broken before may break elsewhere since. */
export const hyphenationGeneration = (): number => loaded.size;

/** The patterns for text of a language, with the key of their exceptions; nothing before they are loaded. */
export function patternsOf(language = USUAL_LANGUAGE): { key: string; hyphenate: Hyphenate } | undefined {
  const key = patternKey(language) ?? '';
  const hyphenate = loaded.get(key);
  return hyphenate && { key, hyphenate };
}

function addLanguages(blocks: readonly WordBlock[], languages: Set<string>): void {
  for (const block of blocks) {
    if (block.kind === 'table') {
      for (const row of block.rows) for (const cell of row.cells) addLanguages(cellContent(cell), languages);
    } else for (const { language } of block.runs) if (language) languages.add(language);
  }
}
