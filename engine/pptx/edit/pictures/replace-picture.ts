// Puts another picture in the place of a slide's picture; its line, effects and recoloring stay.

import { listOf } from '#core/checks/list-checks.ts';
import {
  optional,
  optionalString,
  requireNumber,
  requireString,
  stringOrNull,
} from '#core/checks/value-checks.ts';
import { removeChildren, setChild } from '#core/lossless/child-order.ts';
import { create, opened } from '#core/lossless/edit.ts';
import { first } from '#core/lossless/find.ts';
import { hasLocalName } from '#core/lossless/node.ts';
import { blipElement } from '#drawing/write/fill.ts';
import { type PictureRecord, pictureChecks, pictureOfRecord } from '#objects/placed/picture-record.ts';
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import { kind } from '#pptx/edit/batch/operation-kind.ts';
import { editShape } from '#pptx/edit/shapes/edit-shape.ts';
import { insertShape } from '#pptx/edit/shapes/insert/shape-insert.ts';
import { releaseDeletedShapeRelationships } from '#pptx/stored/unused-parts/release.ts';
import { tr } from '#types/tr.ts';
import { convertDrawing } from './convert-drawing.ts';
import { pictureRegister } from './register-picture.ts';

/**
 * Left out, the optional fields stay out of what pictureRegister gets; they aren't filled in here.
 */
export interface NewPicture {
  /** Base64. */
  readonly imageData: string;
  readonly imageContentType?: string;
  /** Of a drawing (SVG), the picture that other programs show. */
  readonly imageFallbackData?: string;
}

function replacePicture(scope: EditScope, part: string, shapeId: string, picture: NewPicture): void {
  // Kept from before the edit, because the release at the end compares both states of the part.
  const before = scope.text(part);
  editShape(scope, part, shapeId, shape => {
    const holder = first(shape, 'blipFill');
    // Read before the new blip takes its place, as the recoloring to be kept stands among these
    // children. A missing blip counts as having none.
    const old = first(holder, 'blip')?.children ?? [];
    if (!holder) throw new Error(`Shape ${shapeId} shows no picture`);
    // Stores the picture and links it to this part. For a drawing without fallback data there is
    // only an svgRelationshipId.
    const stored = pictureRegister(scope.parts, part)({ type: 'picture', ...picture });
    // The old effects are put in front of the new children, so that a new a:extLst, which holds
    // the link to a drawing, stays last as the schema wants.
    const blip = opened(blipElement(stored.relationshipId, stored.svgRelationshipId));
    // Extensions hold other versions of the old picture.
    blip.children.unshift(...old.filter(each => typeof each !== 'string' && !hasLocalName(each, 'extLst')));
    setChild(holder, blip);
    // The crop was measured on the old picture and would cut the new one in the wrong place.
    removeChildren(holder, 'srcRect');
    // An existing way of filling stays; without one, the picture is stretched over the whole
    // shape.
    if (!first(holder, 'stretch') && !first(holder, 'tile'))
      setChild(holder, create('a:stretch', {}, [create('a:fillRect')]));
  });
  // Must follow editShape: only then does the part no longer name the old picture, whose
  // relationship and media can go if nothing else uses them.
  releaseDeletedShapeRelationships(scope.parts, part, before, scope.text(part));
}

export const pictureKinds = {
  'picture.insert': kind<
    PictureRecord & { readonly shapeId?: string | null; readonly left: number; readonly top: number }
  >({
    fields: { ...pictureChecks, shapeId: stringOrNull, left: requireNumber, top: requireNumber },
    creates: ({ shapeId }) => [shapeId],
    step: () => tr('Insert Picture'),
    run(scope, operation) {
      // The lengths aren't converted here; the unit goes along to insertShape.
      const { shapeId, left, top, data, unit } = operation;
      const { type, width, height, altText } = pictureOfRecord(operation);
      const picture = {
        shapeType: 'PICTURE',
        left,
        top,
        width,
        height,
        imageData: data!,
        imageContentType: type,
      } as const;
      // Only a missing text is left out. An empty one is passed on, since it isn't undefined.
      const shape = { ...picture, ...(altText !== undefined && { altText }) };
      insertShape(scope, scope.partOf(operation), shapeId, shape, unit);
    },
    help: 'Puts a picture file (PNG, JPEG, GIF or BMP) on a slide; with a width or a height alone it keeps its proportions.',
    example: { path: 'media/logo.png', left: 60, top: 40, width: 200, altText: 'Our logo' },
  }),
  /** Shapes take the place of a drawing (SVG): one for each of its graphics, grouped when there are several. */
  'picture.convertSvgToShape': kind<{
    readonly shapeId: string;
    /**
     * Wanted ids in the order convertDrawing gives them out: the group first, then its shapes. For
     * a single graphic just the first one is used.
     */
    readonly resultIds?: readonly string[];
  }>({
    fields: { shapeId: requireString, resultIds: optional(listOf(requireString)) },
    // Without wanted ids there are none to announce, though shapes are still made.
    creates: ({ resultIds = [] }) => resultIds,
    step: () => tr('Convert to Shape'),
    run(scope, operation) {
      convertDrawing(scope, scope.partOf(operation), operation.shapeId, operation.resultIds);
    },
    help: 'Puts shapes in the place of a drawing (SVG), which can be changed one by one.',
  }),
  'picture.replace': kind<NewPicture & { readonly shapeId: string }>({
    fields: {
      shapeId: requireString,
      imageData: requireString,
      imageContentType: optionalString,
      imageFallbackData: optionalString,
    },
    step: () => tr('Change Picture'),
    // What remains in operation after the picture's fields is enough for partOf to find the part.
    run(scope, { shapeId, imageData, imageContentType: type, imageFallbackData: standIn, ...operation }) {
      // Tests for truth, so an empty content type or fallback counts as not given, unlike the alt
      // text of picture.insert.
      const picture = {
        imageData,
        ...(type && { imageContentType: type }),
        ...(standIn && { imageFallbackData: standIn }),
      };
      replacePicture(scope, scope.partOf(operation), shapeId, picture);
    },
    // It takes the bytes of a picture.
    help: false,
  }),
};
