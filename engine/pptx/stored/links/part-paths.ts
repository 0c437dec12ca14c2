// Part names and the relative targets that relationships write for them.
import { canonicalPartPath } from '#pptx/stored/package/part-map.ts';

/** The part that holds a part's relationships; "" or "/" stands for the package itself. */
export function relsPathFor(part: string): string {
  const slash = part.lastIndexOf('/');
  return `${part.slice(0, Math.max(slash, 0))}/_rels/${part.slice(slash + 1)}.rels`;
}

/** The part whose relationships a `.rels` part holds; nothing for the package's own. */
export function sourcePartPathForRelsPath(rels: string): string | undefined {
  const at = rels.lastIndexOf('/_rels/');
  const file = rels.slice(at + '/_rels/'.length, -'.rels'.length);
  if (at < 0 || !rels.endsWith('.rels') || file === '' || file.includes('/')) return undefined;
  return canonicalPartPath(`${rels.slice(0, at)}/${file}`);
}

/** The part that a target names from a source part; an absolute target stays as written. */
export function resolveRelationshipTarget(source: string, target: string): string {
  return resolvePartPath(source.slice(0, source.lastIndexOf('/')), target);
}

/** The part that a target names from a folder; an absolute target stays as written. */
function resolvePartPath(folder: string, target: string): string {
  if (target.startsWith('/')) return target;
  const segments = folder.split('/').filter(segment => segment !== '');
  for (const segment of target.split('/')) {
    if (segment === '..') segments.pop();
    else if (segment !== '' && segment !== '.') segments.push(segment);
  }
  return `/${segments.join('/')}`;
}

/** The target that leads from one part to another. */
export function relativeTarget(source: string, target: string): string {
  const from = source.split('/').slice(0, -1);
  const to = target.split('/');
  const file = to.pop();
  if (!file) return target;
  let common = 0;
  while (common < from.length && common < to.length && from[common] === to[common]) common++;
  return [...from.slice(common).map(() => '..'), ...to.slice(common), file].join('/');
}
