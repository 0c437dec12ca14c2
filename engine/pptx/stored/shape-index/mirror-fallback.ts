// Carries an edit of an object over to its copy for older programs.
import { decodeSlideXmlEntities } from '#core/xml/entities.ts';
import { attributeMatches, patchXmlAttribute } from '#pptx/stored/markup/attributes.ts';
import { namespaceOf } from '#pptx/stored/markup/vocabularies.ts';

/** The copy with the changes between two texts of its object that both show: place, size, name, alt text and locks. */
export function mirrorChanges(copy: string, before: string, after: string): string {
  const placed = mirrorBox(copy, before, after);
  const named = mirrorAttributes(placed, identityTag, before, after, ['name', 'descr', 'title', 'hidden']);
  return mirrorAttributes(named, lockTag, before, after);
}

const identityTag = /<(?:[^\s:>]+:)?cNvPr\b(?:[^>"']|"[^"]*"|'[^']*')*>/;
const lockTag = /<(?:[^\s:>]+:)?(?:sp|pic|grpSp|cxnSp|graphicFrame|cp)Locks\b(?:[^>"']|"[^"]*"|'[^']*')*>/;

/** Sets in the copy's tag what changed in the object's; attributes that went stay in the copy. */
function mirrorAttributes(
  copy: string,
  tag: RegExp,
  before: string,
  after: string,
  names?: readonly string[],
): string {
  const [own, old, next] = [copy, before, after].map(xml => tag.exec(xml)?.[0]);
  if (own === undefined || next === undefined) return copy;
  const known = new Map(Array.from(attributeMatches(old ?? ''), each => [each.name, each.value]));
  let patched = own;
  for (const { name, value } of attributeMatches(next)) {
    if (name.startsWith('xmlns') || known.get(name) === value || names?.includes(name) === false) continue;
    patched = patchXmlAttribute(patched, name, decodeSlideXmlEntities(value));
  }
  return copy.replace(own, () => patched);
}

/** Where a shape lies and how large it is, in EMU. */
export interface TransformBox {
  readonly x: number;
  readonly y: number;
  readonly cx: number;
  readonly cy: number;
}

const offsetTag = /<(?:[^\s:>]+:)?off\b[^>]*>/;
const extentTag = /<(?:[^\s:>]+:)?ext\s[^>]*\bcx\b[^>]*>/;

/** The first place and size that a text gives; nothing when one of the four numbers is missing. */
export function transformBox(xml: string): TransformBox | undefined {
  const values = [offsetTag, extentTag].flatMap(tag =>
    Array.from(
      attributeMatches(tag.exec(xml)?.[0] ?? ''),
      ({ name, value }) => [name, Number(value)] as const,
    ),
  );
  const { x = Number.NaN, y = Number.NaN, cx = Number.NaN, cy = Number.NaN } = Object.fromEntries(values);
  return [x, y, cx, cy].every(Number.isFinite) ? { x, y, cx, cy } : undefined;
}

/** The picture that stands for ink, where it says nothing of its place, with that of the ink. */
export function placedAs(ink: string, picture: string): string {
  const box = transformBox(ink);
  if (!box || transformBox(picture)) return picture;
  const place = `<a:xfrm xmlns:a="${namespaceOf('a')}"><a:off x="${box.x}" y="${box.y}"/><a:ext cx="${box.cx}" cy="${box.cy}"/></a:xfrm>`;
  return picture.replace(/<((?:[^\s:>]+:)?spPr)\s*\/>/, (_, name: string) => `<${name}>${place}</${name}>`);
}

/** Moves the copy along when it lay exactly where its object did. */
function mirrorBox(copy: string, before: string, after: string): string {
  const [own, old, next] = [transformBox(copy), transformBox(before), transformBox(after)];
  if (own === undefined || old === undefined || next === undefined) return copy;
  if (!(['x', 'y', 'cx', 'cy'] as const).every(key => own[key] === old[key])) return copy;
  const set = (xml: string, tag: RegExp, values: Readonly<Record<string, number>>) =>
    xml.replace(tag, found =>
      Object.entries(values).reduce(
        (patched, [key, value]) => patchXmlAttribute(patched, key, String(value)),
        found,
      ),
    );
  return set(set(copy, offsetTag, { x: next.x, y: next.y }), extentTag, { cx: next.cx, cy: next.cy });
}
