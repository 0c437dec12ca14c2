// The colors and fonts of a theme, which everything on its slides takes on.
import { setAttribute } from '#core/lossless/attributes.ts';
import { first } from '#core/lossless/find.ts';
import { type ThemeLook, writeThemeLook } from '#drawing/theme/write-theme.ts';
import { linkedPart, linksOf } from '#pptx/building/package-links.ts';
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import { editPart } from '#pptx/edit/shapes/edit-shape.ts';
import { cloneRelatedPartGraph } from '#pptx/stored/copied-parts/copy-related.ts';
import { patchRelationshipTargets } from '#pptx/stored/links/edit-relationships.ts';
import { relativeTarget, relsPathFor } from '#pptx/stored/links/part-paths.ts';
import { setPartXml } from '#pptx/stored/package/part-map.ts';
import { releaseDeletedShapeRelationships } from '#pptx/stored/unused-parts/release.ts';

/** Changes the colors and fonts of a master's theme; other masters that share the theme keep it as it is. */
export function writeMasterLook(
  scope: EditScope,
  master: string,
  { themeName, ...look }: ThemeLook & { readonly themeName?: string },
): void {
  if (!look.colors && !look.fonts && !look.family) return;
  const theme = ownTheme(scope, master);
  const before = scope.text(theme);
  editPart(scope, theme, root => {
    if (look.family && themeName !== undefined) setAttribute(root, 'name', themeName);
    writeThemeLook(root, look);
  });
  releaseDeletedShapeRelationships(scope.parts, theme, before, scope.text(theme));
}

/** Which of the theme's colors are those of the ground and of the text on it. */
export function setGround(scope: EditScope, master: string, isDark: boolean): void {
  const [ground, text] = isDark ? ['dk', 'lt'] : ['lt', 'dk'];
  editPart(scope, master, root => {
    const map = first(root, 'clrMap');
    if (!map) return;
    for (const number of [1, 2]) {
      setAttribute(map, `bg${number}`, `${ground}${number}`);
      setAttribute(map, `tx${number}`, `${text}${number}`);
    }
  });
}

/** The master's theme; a copy of it when others use the same one. */
function ownTheme(scope: EditScope, master: string): string {
  const { parts, builder } = scope;
  const theme = linkedPart(parts, master, 'theme');
  if (theme === undefined) throw new Error(`${master} has no theme`);
  const others = [...parts.keys()].filter(part =>
    /\/(?:slideMasters|notesMasters|handoutMasters)\/[^/]+\.xml$/.test(part),
  );
  const isShared = others.some(each => each !== master && linkedPart(parts, each, 'theme') === theme);
  if (!isShared) return theme;
  const copy = cloneRelatedPartGraph({ parts, sourceParts: builder.parts }, theme);
  linkTheme(scope, master, copy);
  return copy;
}

/** Has a master take its look from another theme part. */
export function linkTheme(scope: EditScope, master: string, theme: string): void {
  const link = linksOf(scope.parts, master).find(each => each.kind === 'theme' && !each.external);
  if (link === undefined) throw new Error(`${master} has no theme`);
  const rels = relsPathFor(master);
  const targets = new Map([[link.id, relativeTarget(master, theme)]]);
  setPartXml(scope.parts, rels, patchRelationshipTargets(scope.text(rels), targets));
}
