// Settings of one slide: hidden in the show, colors of its own.
import { linksOf, removeLinks } from '#pptx/building/package-links.ts';
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import { patchXmlAttribute } from '#pptx/stored/markup/attributes.ts';
import { childIn } from '#pptx/stored/markup/vocabularies.ts';
import { nativePresentationRoot } from '#pptx/stored/shape-index/slide-root.ts';
import { releasePart } from '#pptx/stored/unused-parts/prune.ts';

/** Hides a slide in the show, or shows it again. */
export function setSlideHidden(scope: EditScope, slide: string, hidden: boolean): void {
  setRootFlag(scope, slide, 'show', hidden);
}

/** Has a slide or layout leave out the graphics of its layout and master. */
export function setMasterShapesHidden(scope: EditScope, part: string, hidden: boolean): void {
  setRootFlag(scope, part, 'showMasterSp', hidden);
}

/** Flags that are on unless a part says otherwise. */
function setRootFlag(scope: EditScope, slide: string, name: string, isOff: boolean): void {
  scope.rewrite(slide, text => {
    const root = nativePresentationRoot(text);
    if (root === undefined) throw new Error('Slide has no native root element');
    const tag = text.slice(root.start, root.openingEnd);
    return (
      text.slice(0, root.start) +
      patchXmlAttribute(tag, name, isOff ? '0' : null) +
      text.slice(root.openingEnd)
    );
  });
}

/** A slide goes back to the colors of its master. */
export function resetSlideColorOverride(scope: EditScope, slide: string): void {
  scope.rewrite(slide, text => {
    const map = childIn(nativePresentationRoot(text), 'p', 'clrMapOvr');
    const override = childIn(map, 'a', 'overrideClrMapping');
    if (override === undefined) return text;
    const name = override.name.replace('overrideClrMapping', 'masterClrMapping');
    return `${text.slice(0, override.start)}<${name}/>${text.slice(override.end)}`;
  });
  const overrides = linksOf(scope.parts, slide).filter(link => link.kind === 'themeOverride');
  for (const { external, target } of overrides) if (!external) releasePart(scope.parts, target);
  if (overrides.length > 0) removeLinks(scope.parts, slide, new Set(overrides.map(link => link.id)));
}
