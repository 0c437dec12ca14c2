// Pictures, headers and footers that an edit took out of the text leave the file with it: it doesn't grow, and nobody
// finds them there.
import { attribute } from '#core/lossless/attributes.ts';
import { remove } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { OfficePackage } from '#core/package/office-package.ts';
import { relationshipsPart, resolvePart } from '#core/package/relationships.ts';
import { StagedParts } from '#docx/edit/parts/staged-parts.ts';
import { editedParts } from './edited-parts.ts';

const utf8 = new TextDecoder();

/** Every value of an attribute that may be an id. */
const quoted = /=\s*(?:"([^"<>\s]{1,40})"|'([^'<>\s]{1,40})')/g;

/** What the text of a part names, among much else. */
const namesIn = (pkg: OfficePackage, part: string): ReadonlySet<string> =>
  new Set(Array.from(utf8.decode(pkg.partView(part)).matchAll(quoted), ([, one, other]) => one ?? other!));

const kinds = /\/(?:image|header|footer)$/;

/** Parts that nothing named when the document was opened stay where they were: somebody else may know what for. */
export function withoutUnusedParts(pkg: OfficePackage, main: string, opened: OfficePackage): OfficePackage {
  const staged = new StagedParts(pkg);
  for (const part of editedParts(pkg, main, opened)) {
    const shown = pkg.relationships(part).filter(({ external, type }) => !external && kinds.test(type));
    if (shown.length === 0) continue;
    const named = namesIn(pkg, part);
    const missing = shown.filter(({ id }) => !named.has(id));
    if (missing.length === 0) continue;
    const links = opened.has(part) ? opened.relationships(part) : [];
    const before = links.length > 0 ? namesIn(opened, part) : new Set<string>();
    const wasLost = (id: string) => links.some(each => each.id === id) && !before.has(id);
    for (const { id, target } of missing) if (!wasLost(id)) dropLink(staged, part, id, target);
  }
  return staged.isEmpty ? pkg : OfficePackage.fromParts(staged.versions(), { template: pkg });
}

/** The part goes too, unless another one or another link of this one shows it. */
function dropLink(staged: StagedParts, part: string, id: string, target: string): void {
  const root = first(staged.write(relationshipsPart(part)))!;
  const link = elements(root).find(each => attribute(each, 'Id') === id);
  if (link) remove(root, link);
  if (!staged.has(target) || staged.isRelated(target)) return;
  const links = relationshipsPart(target);
  const own = staged.has(links) ? elements(first(staged.read(links))!) : [];
  staged.remove(target, part);
  if (own.length === 0) return;
  staged.remove(links, part);
  const shown = own
    .filter(each => attribute(each, 'TargetMode') !== 'External')
    .map(each => resolvePart(target, attribute(each, 'Target') ?? ''));
  for (const each of shown) if (staged.has(each) && !staged.isRelated(each)) staged.remove(each, part);
}
