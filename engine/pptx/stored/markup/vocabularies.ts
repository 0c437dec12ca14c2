// The namespaces of slide markup, each in the form that nearly all files use and in the strict one.
import type { NativeElement } from './element.ts';

const officeDocument = 'http://schemas.openxmlformats.org/officeDocument/2006';
const strict = 'http://purl.oclc.org/ooxml';

/** The first of each is the one to write. */
const vocabularies = {
  p: ['http://schemas.openxmlformats.org/presentationml/2006/main', `${strict}/presentationml/main`],
  a: ['http://schemas.openxmlformats.org/drawingml/2006/main', `${strict}/drawingml/main`],
  r: [`${officeDocument}/relationships`, `${strict}/officeDocument/relationships`],
  c: ['http://schemas.openxmlformats.org/drawingml/2006/chart', `${strict}/drawingml/chart`],
  cx: ['http://schemas.microsoft.com/office/drawing/2014/chartex'],
  dgm: ['http://schemas.openxmlformats.org/drawingml/2006/diagram', `${strict}/drawingml/diagram`],
  mc: ['http://schemas.openxmlformats.org/markup-compatibility/2006'],
  p14: ['http://schemas.microsoft.com/office/powerpoint/2010/main'],
  a14: ['http://schemas.microsoft.com/office/drawing/2010/main'],
  a16: ['http://schemas.microsoft.com/office/drawing/2014/main'],
  asvg: ['http://schemas.microsoft.com/office/drawing/2016/SVG/main'],
  v: ['urn:schemas-microsoft-com:vml'],
} as const;

/** A vocabulary by the prefix that it usually has. */
export type Vocabulary = keyof typeof vocabularies;

const byNamespace = new Map(
  Object.entries(vocabularies).flatMap(([key, all]) => all.map(name => [name as string, key as Vocabulary])),
);

/** The namespace of a vocabulary, to be written. */
export function namespaceOf(vocabulary: Vocabulary): string {
  return vocabularies[vocabulary][0];
}

/** The vocabulary that a namespace belongs to; nothing for one that slides don't use. */
export function vocabularyOf(namespace: string): Vocabulary | undefined {
  return byNamespace.get(namespace);
}

/** Whether an element belongs to a vocabulary and, when one is given, has that local name. */
export function isElement(element: NativeElement, vocabulary: Vocabulary, localName?: string): boolean {
  const named = localName === undefined || element.localName === localName;
  return named && vocabularyOf(element.namespace) === vocabulary;
}

/** The children of an element in a vocabulary, all or those of one local name. */
export function childrenIn(
  element: NativeElement | undefined,
  vocabulary: Vocabulary,
  localName?: string,
): NativeElement[] {
  return element?.children.filter(each => isElement(each, vocabulary, localName)) ?? [];
}

/** The first such child. */
export function childIn(
  element: NativeElement | undefined,
  vocabulary: Vocabulary,
  localName: string,
): NativeElement | undefined {
  return element?.children.find(each => isElement(each, vocabulary, localName));
}

/** The only such child; nothing when there is none, or several between which nobody could tell. */
export function onlyChildIn(
  element: NativeElement | undefined,
  vocabulary: Vocabulary,
  localName: string,
): NativeElement | undefined {
  const found = childrenIn(element, vocabulary, localName);
  return found.length === 1 ? found[0] : undefined;
}
