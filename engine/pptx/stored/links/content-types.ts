// Reads which content type each part of a package has.
import { EMPTY, START, XmlTokens } from '#core/xml/tokens.ts';
import { readAttributes } from '#pptx/stored/markup/attributes.ts';
import { getPartXml, type PartMap } from '#pptx/stored/package/part-map.ts';

export const contentTypesPart = '/[Content_Types].xml';

/** A `Default` or `Override` element of the content types with its place in their text. */
export interface ContentTypeElement {
  readonly name: 'Default' | 'Override';
  /** The extension in lower case, or the part name. */
  readonly key: string;
  readonly contentType: string;
  readonly start: number;
  readonly end: number;
}

/** Every `Default` and `Override` in order, however its attributes are written. */
export function contentTypeElements(xml: string): ContentTypeElement[] {
  const found: ContentTypeElement[] = [];
  const tokens = new XmlTokens(xml);
  for (let kind = tokens.next(); kind; kind = tokens.next()) {
    const name =
      kind === START || kind === EMPTY
        ? /^<(?:[^:>\s]*:)?(Default|Override)\b/.exec(tagOf(tokens))?.[1]
        : undefined;
    if (name !== 'Default' && name !== 'Override') continue;
    const { Extension, PartName, ContentType: contentType = '' } = readAttributes(tagOf(tokens));
    const { start } = tokens;
    if (kind === START) tokens.next();
    const key = name === 'Default' ? Extension?.toLowerCase() : PartName;
    if (key !== undefined) found.push({ name, key, contentType, start, end: tokens.end });
  }
  return found;
}

function tagOf({ text, start, end }: XmlTokens): string {
  return text.slice(start, end);
}

export interface ContentTypesRecord {
  readonly defaults: readonly { readonly extension: string; readonly contentType: string }[];
  readonly overrides: readonly { readonly partName: string; readonly contentType: string }[];
}

/** The content types by extension and by part name, in order. */
export function parseContentTypes(xml: string): ContentTypesRecord {
  const all = contentTypeElements(xml);
  const first = (name: ContentTypeElement['name']) => {
    const byKey = new Map<string, string>();
    for (const each of all)
      if (each.name === name && !byKey.has(each.key)) byKey.set(each.key, each.contentType);
    return [...byKey];
  };
  return {
    defaults: first('Default').map(([extension, contentType]) => ({ extension, contentType })),
    overrides: first('Override').map(([partName, contentType]) => ({ partName, contentType })),
  };
}

/** The content types of a package; none when it has no such part. */
export function packageContentTypes(parts: PartMap): ContentTypesRecord {
  return parseContentTypes(getPartXml(parts, contentTypesPart) ?? '');
}
