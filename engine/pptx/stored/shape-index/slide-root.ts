// The root elements of slides, layouts and masters, read once for each text.
import { type Namespaces, type NativeElement, rootElement } from '#pptx/stored/markup/element.ts';
import { TextCache } from '#pptx/stored/markup/text-cache.ts';
import { childIn, namespaceOf, vocabularyOf } from '#pptx/stored/markup/vocabularies.ts';

/** Fragments cut out of slides often declare nothing themselves. */
export const slideBindings: Namespaces = {
  p: namespaceOf('p'),
  a: namespaceOf('a'),
  r: namespaceOf('r'),
  mc: namespaceOf('mc'),
};

const roots = new TextCache<NativeElement | undefined>(4_000_000, text => {
  const declares = /<[^?!][^>]*\sxmlns(?::[^\s=]+)?\s*=/.test(text.slice(0, 10_000));
  const root = rootElement(text, declares ? undefined : slideBindings);
  return vocabularyOf(root.namespace) === 'p' ? root : undefined;
});

/**
 * The root of a slide, layout, master or presentation part; nothing when it belongs to another vocabulary. Equal texts
 * give the same element. Fails on markup that is not well nested.
 */
export function nativePresentationRoot(text: string): NativeElement | undefined {
  return roots.get(text);
}

/** The root of a fragment of a slide, whose usual prefixes count as bound. */
export function nativeShapeFragmentRoot(text: string): NativeElement {
  return rootElement(text, slideBindings);
}

/** The shape tree of a slide, layout or master. */
export function nativeShapeTree(text: string): NativeElement | undefined {
  return childIn(childIn(nativePresentationRoot(text), 'p', 'cSld'), 'p', 'spTree');
}
