// The text of a shape or a slide's notes.
import { decodeSlideXmlEntities } from '#core/xml/entities.ts';
import { elementsNamed } from '#pptx/building/find-elements.ts';
import type { NativeElement } from '#pptx/stored/markup/element.ts';

/** A line for each paragraph. */
export const textOf = (shape: NativeElement, without?: ReadonlySet<NativeElement>): string =>
  linesOf(elementsNamed(shape, 'txBody'), without).join('\n');

/** The paragraphs of these bodies of text. */
export function linesOf(
  bodies: readonly NativeElement[],
  without: ReadonlySet<NativeElement> = new Set(),
): readonly string[] {
  const letters = (paragraph: NativeElement) =>
    elementsNamed(paragraph, 't')
      .filter(each => !without.has(each))
      .map(({ xml }) => decodeSlideXmlEntities(xml.replace(/<[^>]*>/g, '')))
      .join('');
  return bodies.flatMap(body => body.children.filter(each => each.localName === 'p').map(letters));
}
