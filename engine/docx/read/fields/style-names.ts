// The styles that a name stands for in fields: their names, aliases and the names of headings in other languages.
import { remembered } from '#core/lists/remembered.ts';
import { attr, children, type XmlNode } from '#core/xml/node.ts';
import { valOf } from '#docx/read/markup.ts';

export interface NamedStyles {
  readonly ids: readonly string[];
  /** They are character styles: the field shows a stretch of text. */
  readonly character: boolean;
}

interface Names {
  readonly paragraph: Map<string, string[]>;
  readonly character: Map<string, string[]>;
}

const lookUpIn = remembered((styles: XmlNode): ((name: string) => NamedStyles) => {
  let names: Names | undefined;
  const find = (key: string): NamedStyles | undefined => {
    names ??= namesOf(styles);
    const paragraphs = names.paragraph.get(key);
    if (paragraphs) return { ids: paragraphs, character: false };
    const characters = names.character.get(key);
    return characters && { ids: characters, character: true };
  };
  return name => {
    const key = name.trim().toLowerCase();
    return find(key) ?? find(localizedHeadingName(key) ?? key) ?? unknown;
  };
});
const unknown: NamedStyles = { ids: [], character: true };

/** A look-up from a style's name to its ids, made once for each styles part. */
export function styleIdsNamedIn(styles: XmlNode | undefined): (name: string) => NamedStyles {
  if (styles === undefined) return () => unknown;
  return lookUpIn(styles);
}

function namesOf(styles: XmlNode): Names {
  const names: Names = { paragraph: new Map(), character: new Map() };
  const all = children(styles, 'style').flatMap(style => {
    const type = attr(style, 'type', 'paragraph');
    if (type !== 'paragraph' && type !== 'character') return [];
    return [{ style, type: type as keyof Names, id: attr(style, 'styleId') }];
  });
  for (const { style, type, id } of all) {
    const name = (valOf(style, 'name') || id).toLowerCase();
    const ids = names[type].get(name) ?? [];
    if (!ids.includes(id)) names[type].set(name, [...ids, id]);
  }
  const taken = new Set([...names.paragraph.keys(), ...names.character.keys()]);
  for (const { style, type, id } of all) {
    for (const alias of (valOf(style, 'aliases') ?? '').split(',')) {
      const name = alias.trim().toLowerCase();
      if (name && !taken.has(name)) names[type].set(name, [...(names[type].get(name) ?? []), id]);
    }
  }
  return names;
}

/** Headings as other languages call them, without their number. */
const HEADINGS =
  'überschrift|titre|título|titolo|kop|rubrik|overskrift|otsikko|nagłówek|nadpis|заголовок|başlık|见出し|見出し|标题|標題|제목';

/** The stored name of a heading that a field names in another language, in lower case. */
function localizedHeadingName(name: string): string | undefined {
  const level = new RegExp(`^(?:${HEADINGS})\\s*([1-9])$`, 'u').exec(name)?.[1];
  return level && `heading ${level}`;
}
