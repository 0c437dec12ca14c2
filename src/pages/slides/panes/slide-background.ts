// What lies behind a slide, as the fields know it that fill shapes.

import type { Fill, PictureTile } from '#drawing/model/paint.ts';
import type { DrawnObject, FillEditor } from '#pages/shared/objects/object-editor.ts';
import { fillSection } from '#pages/shared/objects/panes/fill-section.ts';
import { type FormatField, type FormatSection, formatField } from '#pages/shared/objects/panes/section.ts';
import type { SlideTools } from '#pages/slides/slide-tools.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import type { FillWithPicture } from '#shapes/format/object-format.ts';
import { tr } from '#types/tr.ts';

/** Changes the slides that are chosen; those of `slides` instead where it is given. */
export const editSlides = (
  view: SlideTools,
  operation: (slideIndex: number) => DeckOperation,
  slides: readonly number[] = view.slideSelection,
) => view.edit(slides.map(operation));

/** Null shows what the layout or master has. */
export const setBackground = (view: SlideTools, fill: FillWithPicture | null, slides?: readonly number[]) =>
  editSlides(view, slideIndex => ({ type: 'slide.background', slideIndex, fill }), slides);

/**
 * Works on the chosen slides, one operation for each, and sends them as one edit.
 */
export const hideGraphics = (view: SlideTools, hidden: boolean) =>
  editSlides(view, slideIndex => ({
    type: 'slide.masterShapes',
    slideIndex,
    hidden,
  }));

/** The slide's own background; nothing where it shows that of its layout. */
export const ownBackground = ({ slide }: SlideTools): Fill | undefined =>
  slide?.backgroundFillInheritedFromLayout ? undefined : slide?.backgroundFill;

/** The whole slide as one object that is filled. */
function fillEditor(view: SlideTools): FillEditor {
  // Read once when the editor is made: a later change of the background needs a new editor, or
  // `format` would tile the earlier fill.
  const fill = ownBackground(view);
  const { width, height } = view.deck.dimensions;
  // Stands in for the slide as a shape at the origin with the size of the deck's slides. Its
  // format stays empty where the background is inherited, so the fields see no fill of its own.
  const slide: DrawnObject = {
    id: 'background',
    name: '',
    kind: 'shape',
    frame: { x: 0, y: 0, width, height, rotation: 0 },
    format: fill ? { fill } : {},
  };
  return {
    colors: view.objects.colors,
    objects: () => [slide],
    selected: () => [slide],
    // A change of tiling alone is laid over the present fill, since `next` need not hold the
    // picture. Undefined means that tiling was not asked for, while null is a real choice, so the
    // test is against undefined. Otherwise a missing fill or one of type "none" becomes null,
    // which gives the slide back its inherited background.
    format: (_, __, { fill: next, imageTile }) => {
      if (fill && imageTile !== undefined) void setBackground(view, tiled(fill, imageTile));
      else void setBackground(view, !next || next.type === 'none' ? null : next);
    },
  };
}

/** Null shows the picture once. */
function tiled({ imageTile: _, ...picture }: Fill, tile: PictureTile | null): Fill {
  // The old tile is taken out of the copy first, so a stretched picture carries none along.
  return tile
    ? { ...picture, imageTileMode: 'tile', imageTile: tile }
    : { ...picture, imageTileMode: 'stretch' };
}

/**
 * Shows opacity the other way round: an `imageOpacity` of 0.75 reads as 25 %, and entering 40
 * stores 0.6. A picture without the value counts as fully opaque. The rest of the fill is copied,
 * so only the opacity changes.
 */
function pictureFields(view: SlideTools, picture: Fill): readonly FormatField[] {
  return [
    formatField<number>(
      {
        id: 'transparency',
        label: tr('Transparency'),
        kind: 'number',
        unit: '%',
        value: Math.round((1 - (picture.imageOpacity ?? 1)) * 100),
        most: 100,
      },
      percent => void setBackground(view, { ...picture, imageOpacity: 1 - percent / 100 }),
    ),
  ];
}

/** The fields of the pane. */
export function backgroundSections(view: SlideTools): readonly FormatSection[] {
  const editor = fillEditor(view);
  const graphics = formatField<boolean>(
    {
      id: 'graphics',
      label: tr('Hide Background Graphics'),
      kind: 'switch',
      value: view.slide?.hideBackgroundGraphics === true,
    },
    hidden => void hideGraphics(view, hidden),
  );
  const own = ownBackground(view);
  // Only a picture of the slide's own gets these fields; an inherited one leaves `own` undefined,
  // and the section is left out below.
  const picture = own?.type === 'picture' ? pictureFields(view, own) : [];
  return [
    ...fillSection(editor, [], editor.selected(), tr('As on the Master')),
    ...(picture.length > 0 ? [{ label: tr('Picture'), fields: picture }] : []),
    { label: tr('Graphics'), fields: [graphics] },
  ];
}
