// Writes the lines to which shapes are aligned: those of the presentation once more with its view, for older programs.
import { attribute } from '#core/lossless/attributes.ts';
import { setChild } from '#core/lossless/child-order.ts';
import { create, opened } from '#core/lossless/edit.ts';
import { first } from '#core/lossless/find.ts';
import { makeColorElement } from '#drawing/write/color.ts';
import { linkedPart } from '#pptx/building/package-links.ts';
import type { DeckGuide } from '#pptx/deck-model/guides.ts';
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import type { OperationTarget } from '#pptx/edit/batch/operation.ts';
import { editPart } from '#pptx/edit/shapes/edit-shape.ts';

export type GuideEdit = Pick<DeckGuide, 'orientation' | 'position' | 'color'>;

/** Where each kind of part keeps them, and which color they have there. */
const places = {
  presentation: { extension: '{EFAFB233-063F-42B5-8137-9DF3F51BA10A}', color: '#A4A3A4' },
  master: { extension: '{27BBF7A9-308A-43DC-89C8-2F10F3537804}', color: '#F26B43' },
  layout: { extension: '{DCECCB84-F9BA-43D5-87BE-67443E8EF086}', color: '#FBAE40' },
} as const;
const namespace = 'http://schemas.microsoft.com/office/powerpoint/2012/main';

/**
 * A vertical guide gets no orient, as vertical is the default of the format. A position of 10.5
 * points is stored as 84.
 */
const placeOf = ({ orientation, position }: GuideEdit) => ({
  ...(orientation === 'horizontal' && { orient: 'horz' }),
  // Eighths of a point.
  pos: Math.round(position * 8),
});

/** Without a target the guides are those of the presentation. */
export function setGuides(
  scope: EditScope,
  guides: readonly GuideEdit[],
  target: OperationTarget | undefined,
): void {
  const { builder, parts } = scope;
  // Picks the extension id and the color for guides that bring none.
  const place = places[target?.kind ?? 'presentation'];
  // Ids are counted anew from 1 on each write, and the list is written even when there are no
  // guides, which clears the earlier ones.
  const list = create(
    'p15:sldGuideLst',
    { 'xmlns:p15': namespace },
    guides.map((guide, at) =>
      create('p15:guide', { id: at + 1, ...placeOf(guide), userDrawn: 1 }, [
        create('p15:clr', {}, [makeColorElement(guide.color ?? place.color)]),
      ]),
    ),
  );
  editPart(scope, target ? scope.part(target.partPath) : builder.presentationPartPath, root => {
    // The guides live in an extension, so the list of extensions must exist before it is opened.
    if (!first(root, 'extLst')) setChild(root, create('p:extLst'));
    const extensions = opened(first(root, 'extLst')!);
    // Keeps everything but the earlier guides, text between the elements included, so that other
    // extensions survive.
    const others = extensions.children.filter(
      each => typeof each === 'string' || attribute(each, 'uri') !== place.extension,
    );
    extensions.children = [...others, create('p:ext', { uri: place.extension }, [list])];
  });
  // The second copy belongs to the presentation's guides; those of a master or layout are stored
  // once.
  if (target) return;
  const view = linkedPart(parts, builder.presentationPartPath, 'viewProps');
  if (!view) return;
  editPart(scope, view, root => {
    // View settings without a slide view are left as they are; nothing is built up for the copy.
    const slides = first(first(root, 'slideViewPr'), 'cSldViewPr');
    // The older form carries direction and position, but no id or color.
    const stored = guides.map(guide => create('p:guide', placeOf(guide)));
    if (slides) setChild(slides, create('p:guideLst', {}, stored));
  });
}
