// Tables name their style by its id. The file defines it, too: not every program knows what stands behind the ids of
// built-in styles.
import { attribute } from '#core/lossless/attributes.ts';
import { elements, first } from '#core/lossless/find.ts';
import { readThemeStyles } from '#drawing/theme/theme-styles.ts';
import { linkedPart } from '#pptx/building/package-links.ts';
import type { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import { tableStyleList } from '#pptx/building/table-style-list.ts';
import { tableStyleElement } from '#pptx/building/table-style-markup.ts';
import { parsePartTree } from '#pptx/reading/package/part-tree.ts';
import { builtInTableStyle } from '#pptx/reading/tables/built-in-table-styles.ts';
import { changeDeckParts } from '#pptx/stored/package/deck-store.ts';
import type { LazyPartMap } from '#pptx/stored/package/lazy-part-map.ts';
import { getPartXml } from '#pptx/stored/package/part-map.ts';

/** Defines the styles of tables on edited slides. */
export function defineTableStyles(builder: PptxBuilder, parts: LazyPartMap): void {
  // Looks for ids first, so that without edited slides that name a style the list isn't asked for
  // at all.
  const named = namedStyles(builder, parts);
  if (named.size === 0) return;
  const list = tableStyleList(builder).slice(1);
  const user = { colors: {}, theme: readThemeStyles(themeOf(builder)) };
  changeDeckParts(parts, staged => {
    // Both sides are compared in upper case, as `namedStyles` returns its ids that way. A
    // definition without an id gives undefined and matches none.
    const defined = elements(first(staged.read(list))!).map(each =>
      attribute(each, 'styleId')?.toUpperCase(),
    );
    // Ids that the built-in styles don't know either are passed over, so such a table keeps its id
    // without a definition.
    const missing = [...named].flatMap(id =>
      defined.includes(id) ? [] : (builtInTableStyle(id, user) ?? []),
    );
    // The list is opened for writing only if something is missing; otherwise it stays as stored.
    if (missing.length > 0) first(staged.write(list))!.children.push(...missing.map(tableStyleElement));
  });
}

function namedStyles(builder: PptxBuilder, parts: LazyPartMap): ReadonlySet<string> {
  const edited = builder.getSlidePartPaths().filter(slide => !parts.isUnchanged(slide));
  // Searches the markup as text, with any namespace prefix. White space around the id is not
  // captured, and an empty element doesn't match.
  const names = edited.flatMap(slide => [
    ...(getPartXml(parts, slide) ?? '').matchAll(/<(?:\w+:)?tableStyleId>\s*([^<\s]+)/g),
  ]);
  // Tables that share a style yield one id, even if they spell it in different case, so it is
  // defined only once.
  return new Set(names.map(([, id]) => id!.toUpperCase()));
}

/**
 * Takes the theme of the first master in the catalog, whichever master an edited slide uses. If a
 * master, its theme or the theme's text is missing, the result is undefined.
 */
function themeOf(builder: PptxBuilder) {
  const master = builder.getSlideMasterCatalog()[0]?.partPath;
  const theme = master && linkedPart(builder.parts, master, 'theme');
  const text = theme && getPartXml(builder.parts, theme);
  return text ? parsePartTree(text).root : undefined;
}
