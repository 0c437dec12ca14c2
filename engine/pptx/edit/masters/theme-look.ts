// The colors and fonts of a theme, which everything on its slides takes on.
import { attribute, removeAttribute, setAttribute } from '#core/lossless/attributes.ts';
import { create } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { type ThemeColorSlot, themeColorSlots } from '#drawing/theme/theme-scheme.ts';
import { linkedPart, linksOf } from '#pptx/building/package-links.ts';
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import { editPart } from '#pptx/edit/shapes/edit-shape.ts';
import { cloneRelatedPartGraph } from '#pptx/stored/copied-parts/copy-related.ts';
import { patchRelationshipTargets } from '#pptx/stored/links/edit-relationships.ts';
import { relativeTarget, relsPathFor } from '#pptx/stored/links/part-paths.ts';
import { setPartXml } from '#pptx/stored/package/part-map.ts';

export interface ThemeLook {
  readonly colorSchemeName?: string;
  /** `#RRGGBB` by slot; slots that aren't named stay. */
  readonly colors?: Readonly<Partial<Record<ThemeColorSlot, string>>>;
  readonly fontSchemeName?: string;
  readonly fonts?: { readonly heading?: string; readonly body?: string };
}

/** Changes the colors and fonts of a master's theme; other masters that share the theme keep it as it is. */
export function writeThemeLook(scope: EditScope, master: string, look: ThemeLook): void {
  if (!look.colors && !look.fonts) return;
  editPart(scope, ownTheme(scope, master), root => {
    const parts = first(root, 'themeElements');
    if (parts === undefined) throw new Error('The theme has no elements');
    if (look.colors) writeColors(first(parts, 'clrScheme'), look.colors, look.colorSchemeName);
    if (look.fonts) writeFonts(first(parts, 'fontScheme'), look.fonts, look.fontSchemeName);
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

/** Black and white are what the system shows text and windows in. */
const systemColors: Readonly<Record<string, readonly [slot: string, color: string]>> = {
  dk1: ['windowText', '000000'],
  lt1: ['window', 'FFFFFF'],
};

function writeColors(
  scheme: LosslessNode | undefined,
  colors: NonNullable<ThemeLook['colors']>,
  name: string | undefined,
): void {
  if (scheme === undefined) throw new Error('Theme has no a:clrScheme');
  if (name !== undefined) setAttribute(scheme, 'name', name);
  for (const slot of themeColorSlots) {
    const value = colors[slot]?.replace('#', '').toUpperCase();
    const holder = first(scheme, slot);
    if (value === undefined || holder === undefined) continue;
    const [system, usual] = systemColors[slot] ?? [];
    const color =
      value === usual
        ? create('a:sysClr', { val: system!, lastClr: value })
        : create('a:srgbClr', { val: value });
    holder.children = [color];
  }
}

function writeFonts(
  scheme: LosslessNode | undefined,
  fonts: NonNullable<ThemeLook['fonts']>,
  name: string | undefined,
): void {
  if (scheme === undefined) throw new Error('Theme has no a:fontScheme');
  if (name !== undefined) setAttribute(scheme, 'name', name);
  for (const [holder, face] of [
    ['majorFont', fonts.heading],
    ['minorFont', fonts.body],
  ] as const) {
    const latin = elements(first(scheme, holder) ?? scheme, 'latin')[0];
    if (face === undefined || latin === undefined || attribute(latin, 'typeface') === face) continue;
    setAttribute(latin, 'typeface', face);
    // It describes the font that stood there.
    removeAttribute(latin, 'panose');
  }
}
