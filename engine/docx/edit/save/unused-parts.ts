// Pictures, charts, diagrams, embedded files, headers, footers and addresses of links that an edit took out of the text
// leave the file with it: it doesn't grow, and nobody finds them there.
import { FoundBelow } from '#core/lossless/found-below.ts';
import type { OfficePackage } from '#core/package/office-package.ts';
import { StagedParts } from '#core/package/staged-parts.ts';
import { storedTree } from '#core/package/stored-trees.ts';
import { savedDrawingId } from '#docx/edit/clipboard/carried/carried-diagrams.ts';
import { writtenPackage } from '#docx/edit/parts/word-prefix.ts';
import { editedParts } from './edited-parts.ts';

/** Every attribute with a value that may be an id. */
const quoted = /\s([^\s=]+)\s*=\s*(?:"([^"<>\s]{1,40})"|'([^'<>\s]{1,40})')/g;

/** Ids of relationships have a namespace of their own, which no element is in: of its prefix an element has none. */
const names = new FoundBelow<string>(({ name, open }, found) => {
  const own = name.includes(':') ? name.slice(0, name.indexOf(':') + 1) : ' ';
  for (const [, attribute, one, other] of open.matchAll(quoted))
    if (!attribute!.startsWith(own)) found.push(one ?? other!);
});

/** What the text of a part names, among much else. */
const namesIn = (pkg: OfficePackage, part: string): ReadonlySet<string> =>
  new Set(names.in(storedTree(pkg, part)));

const inside =
  /\/(?:image|header|footer|chart|chartEx|package|oleObject|diagram(?:Data|Layout|QuickStyle|Colors))$/;
const outside = /\/hyperlink$/;

/** Parts that nothing named when the document was opened stay where they were: somebody else may know what for. */
export function withoutUnusedParts(pkg: OfficePackage, main: string, opened: OfficePackage): OfficePackage {
  const staged = new StagedParts(pkg);
  for (const part of editedParts(pkg, main, opened)) {
    const shown = pkg
      .relationships(part)
      .filter(({ external, type }) => (external ? outside : inside).test(type));
    if (shown.length === 0) continue;
    const named = namesIn(pkg, part);
    const missing = shown.filter(({ id }) => !named.has(id));
    if (missing.length === 0) continue;
    const links = opened.has(part) ? opened.relationships(part) : [];
    const before = links.length > 0 ? namesIn(opened, part) : new Set<string>();
    const wasLost = (id: string) => links.some(each => each.id === id) && !before.has(id);
    const gone = missing.filter(({ id }) => !wasLost(id));
    // The drawing that was saved for a diagram is named by the diagram's data alone.
    const drawings = gone.flatMap(link => savedDrawingId(pkg, link) ?? []);
    staged.unlink(part, new Set([...gone.map(({ id }) => id), ...drawings]));
  }
  return writtenPackage(pkg, staged);
}
