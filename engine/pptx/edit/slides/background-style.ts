// Backgrounds that a theme has ready, each in four of its colors.
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import { colorMapOf } from '#pptx/edit/shapes/color-names.ts';
import { childIn } from '#pptx/stored/markup/vocabularies.ts';
import { scopeNativeFragment } from '#pptx/stored/shape-index/rescope.ts';
import { nativePresentationRoot } from '#pptx/stored/shape-index/slide-root.ts';
import { releaseDeletedShapeRelationships } from '#pptx/stored/unused-parts/release.ts';
import { withBackground } from './background.ts';
import { resetSlideColorOverride } from './slide-flags.ts';

export const backgroundColors = ['bg1', 'bg2', 'tx2', 'tx1'] as const;

export interface BackgroundStyleChoice {
  /** 1001 for the theme's first background fill. */
  readonly idx: number;
  readonly color: (typeof backgroundColors)[number];
}

/**
 * Gives a slide, layout or master one of the theme's backgrounds. In a color that was meant for text, text and background
 * change places, so that everything can still be read.
 */
export function setBackgroundStyle(
  scope: EditScope,
  part: string,
  { idx, color }: BackgroundStyleChoice,
): void {
  resetSlideColorOverride(scope, part);
  if (color.startsWith('tx')) swapColors(scope, part);
  const name = color.replace('tx', 'bg');
  const text = scope.text(part);
  const written = `<p:bg><p:bgRef idx="${idx}"><a:schemeClr val="${name}"/></p:bgRef></p:bg>`;
  const { next, old } = withBackground(text, written);
  scope.write(part, text, next);
  if (old !== undefined) releaseDeletedShapeRelationships(scope.parts, part, old, next);
}

function swapColors(scope: EditScope, part: string): void {
  const map = colorMapOf(scope.parts, part);
  const { bg1 = 'lt1', tx1 = 'dk1', bg2 = 'lt2', tx2 = 'dk2' } = map;
  const swapped = { ...map, bg1: tx1, tx1: bg1, bg2: tx2, tx2: bg2 };
  const attributes = Object.entries(swapped)
    .map(([name, slot]) => ` ${name}="${slot}"`)
    .join('');
  scope.rewrite(part, text => {
    const root = nativePresentationRoot(text);
    const own = childIn(root, 'p', 'clrMap');
    if (own) return `${text.slice(0, own.start)}<${own.name}${attributes}/>${text.slice(own.end)}`;
    const slide = childIn(root, 'p', 'cSld')!;
    const old = childIn(root, 'p', 'clrMapOvr');
    const written = scopeNativeFragment(
      `<p:clrMapOvr><a:overrideClrMapping${attributes}/></p:clrMapOvr>`,
      root!.namespaces,
    );
    return text.slice(0, old?.start ?? slide.end) + written + text.slice(old?.end ?? slide.end);
  });
}
