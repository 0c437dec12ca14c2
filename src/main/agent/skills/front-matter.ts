// The lines with which a SKILL.md begins: what the skill is called, and when it is of use.
import { isScalar, parseDocument, YAMLMap } from 'yaml';

const head = /^\uFEFF?---\r?\n([\s\S]*?)(?:^|\r?\n)---(?:\r?\n|$)/;

/** Nothing where a file has none. */
export const frontMatterOf = (source: string): string | undefined => head.exec(source)?.[1];

/** The instructions. */
export const bodyOf = (source: string): string => source.replace(head, '').replace(/^\uFEFF/, '');

const mostKnown = 500;
const keysByText = new Map<string, Readonly<Record<string, string>>>();

/** Its plain values as texts; lists, records and what can't be read are left out. */
export function frontMatterKeys(source: string): Readonly<Record<string, string>> {
  const text = frontMatterOf(source);
  if (text === undefined) return {};
  const before = keysByText.get(text);
  if (before) return before;
  const document = parseDocument(text);
  const { contents } = document;
  const keys: Record<string, string> = {};
  if (document.errors.length === 0 && contents instanceof YAMLMap)
    for (const { key, value } of contents.items)
      if (isScalar(key) && isScalar(value) && /^(?:string|number|boolean)$/.test(typeof value.value))
        keys[String(key.value)] = String(value.value).trim();
  if (keysByText.size >= mostKnown) keysByText.clear();
  keysByText.set(text, keys);
  return keys;
}
