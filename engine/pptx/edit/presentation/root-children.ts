// Puts children into the presentation part where the schema wants them.
import { appendElement } from '#pptx/stored/markup/children.ts';
import { childIn } from '#pptx/stored/markup/vocabularies.ts';
import { scopeNativeFragment } from '#pptx/stored/shape-index/rescope.ts';
import { nativePresentationRoot } from '#pptx/stored/shape-index/slide-root.ts';

/**
 * Decides where a new child goes: everything after a name here has to follow it in the file.
 */
const order = [
  'sldMasterIdLst',
  'notesMasterIdLst',
  'handoutMasterIdLst',
  'sldIdLst',
  'sldSz',
  'notesSz',
  'smartTags',
  'embeddedFontLst',
  'custShowLst',
  'photoAlbum',
  'custDataLst',
  'kinsoku',
  'defaultTextStyle',
  'modifyVerifier',
  'extLst',
] as const;

/** The presentation with one of its root's children set, or without it for the empty text. */
export function withRootChild(presentation: string, name: (typeof order)[number], written: string): string {
  const root = nativePresentationRoot(presentation);
  if (root === undefined) throw new Error('presentation.xml has no p:presentation root');
  const old = childIn(root, 'p', name);
  // Empty text stays empty, so an old child is cut out by the same slice that would otherwise
  // replace it.
  const text = written && scopeNativeFragment(written, root.namespaces);
  if (old !== undefined) return presentation.slice(0, old.start) + text + presentation.slice(old.end);
  // A missing child goes before the first present one that belongs after it: `custShowLst` lands
  // before `defaultTextStyle` if there is no `photoAlbum`, `custDataLst` or `kinsoku`. Without a
  // later one it is appended, as `extLst` is, which nothing follows.
  const later = order.slice(order.indexOf(name) + 1) as readonly string[];
  const next = root.children.find(each => later.includes(each.localName));
  if (next === undefined) return text ? appendElement(presentation, root, text) : presentation;
  return presentation.slice(0, next.start) + text + presentation.slice(next.start);
}
