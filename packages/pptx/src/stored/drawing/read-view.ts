// A canonical text of stored drawing markup: equal for equal meaning, however a file writes it.
import { escapeXml } from '#core/xml/entities.ts';
import { attributes } from '#pptx/stored/markup/attributes.ts';
import type { NativeElement } from '#pptx/stored/markup/element.ts';
import { childrenIn, isElement, namespaceOf, vocabularyOf } from '#pptx/stored/markup/vocabularies.ts';
import { nativeShapes } from '#pptx/stored/shape-index/shape-index.ts';

const pictureFill = ['blip', 'srcRect', 'stretch', 'tile'];

/**
 * The element with usual prefixes, without declarations, texts and comments; "" for one in a vocabulary that slides
 * don't use. For cache keys and comparisons.
 */
export function nativeDrawingReadView(element: NativeElement): string {
  return viewOf(element, element.children);
}

/** As `nativeDrawingReadView` for a picture's fill, with only what tells how the picture lies in it. */
export function pictureFillView(fill: NativeElement): string {
  return viewOf(
    fill,
    fill.children.filter(child => pictureFill.some(name => isElement(child, 'a', name))),
  );
}

function viewOf(element: NativeElement, children: readonly NativeElement[]): string {
  const prefix = vocabularyOf(element.namespace);
  if (prefix === undefined) return '';
  const name = `${prefix}:${element.localName}`;
  const written = attributes(element).map(([key, value]) => {
    const known = canonicalName(key, element);
    return known === undefined ? '' : ` ${known}="${escapeXml(value)}"`;
  });
  const content = children.map(nativeDrawingReadView).join('');
  return content === ''
    ? `<${name}${written.join('')}/>`
    : `<${name}${written.join('')}>${content}</${name}>`;
}

function canonicalName(name: string, element: NativeElement): string | undefined {
  const [prefix = '', local] = name.split(':');
  if (prefix === 'xmlns') return undefined;
  if (local === undefined) return name;
  const vocabulary = vocabularyOf(element.namespaces[prefix] ?? '');
  return vocabulary && `${vocabulary}:${local}`;
}

const declared = (['p', 'a', 'r', 'a14', 'asvg'] as const).map(
  prefix => ` xmlns:${prefix}="${namespaceOf(prefix)}"`,
);

/** Reduced shapes that hold nothing but an id and a picture's fill, for every shape of a slide that shows one. */
export function nativeImageEnrichmentViews(text: string): string {
  if (!text.includes('blipFill')) return '';
  return nativeShapes(text)
    .map(({ frame, id }) => {
      const isPicture = isElement(frame, 'p', 'pic');
      const properties = isElement(frame, 'p', 'sp') ? childrenIn(frame, 'p', 'spPr') : [];
      const fills = isPicture
        ? childrenIn(frame, 'p', 'blipFill')
        : properties.flatMap(each => childrenIn(each, 'a', 'blipFill'));
      if (fills.length !== 1) return '';
      const identity = `<p:cNvPr id="${escapeXml(id)}" name="image-enrichment"/>`;
      const fill = pictureFillView(fills[0]!);
      return isPicture
        ? `<p:pic${declared.join('')}><p:nvPicPr>${identity}<p:cNvPicPr/><p:nvPr/></p:nvPicPr>${fill}</p:pic>`
        : `<p:sp${declared.join('')}><p:nvSpPr>${identity}<p:cNvSpPr/><p:nvPr/></p:nvSpPr><p:spPr>${fill}</p:spPr></p:sp>`;
    })
    .join('');
}
