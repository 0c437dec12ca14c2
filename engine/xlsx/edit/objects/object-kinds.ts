// The edits of pictures and shapes. An object is meant by its name, as the Selection Pane shows it.

import type { ElementFont } from '#charts/edit/element-change.ts';
import { fontChecks } from '#charts/edit/element-checks.ts';
import { record } from '#core/checks/list-checks.ts';
import {
  oneOf,
  optional,
  optionalBoolean,
  optionalString,
  orNull,
  requirePositive,
  requireString,
} from '#core/checks/value-checks.ts';
import { requirePreset } from '#drawing/geometry/preset-shapes.ts';
import { type PictureRecord, pictureChecks, pictureOfRecord } from '#objects/placed/picture-record.ts';
import type { FormatChange } from '#shapes/format/object-format.ts';
import { formatChecks } from '#shapes/format/write-format.ts';
import { type DiagramItem, outlineItems } from '#smartart/data/outline.ts';
import { type DiagramEdit, diagramEdit } from '#smartart/edit/diagram-edit.ts';
import { layoutNamed, layoutNames } from '#smartart/gallery/layouts.ts';
import { tr } from '#types/tr.ts';
import type { CellsFollowed } from '#xlsx/drawings/object-list.ts';
import type { LinkTarget } from '#xlsx/edit/cells/hyperlinks.ts';
import { always, kind } from '#xlsx/edit/records/edit-kind.ts';
import { boxOf, boxOver, cellsToCover } from './anchors/record-box.ts';
import { followObjects } from './connectors/follow-objects.ts';
import { keepSites } from './connectors/keep-sites.ts';
import { editDiagram } from './diagrams/edit-diagram.ts';
import { formatObjects } from './format-objects.ts';
import { insertObject } from './new-object.ts';
import { moveObjects } from './object-commands.ts';
import { setDuties } from './object-duties.ts';
import { linkObjects } from './object-links.ts';
import { geometryOf, idNamed, objectNamed } from './object-named.ts';
import { formatLetters, type LettersChange, linkShapeText, typeIntoShape } from './text/text-commands.ts';

/**
 * Each entry checks the fields of a record, names the undo step and runs the edit. The insertions
 * take the first range of the record as their place. The others find their object by its exact
 * name, which must be unique on the sheet, and are marked with `anywhere: always`. Names are
 * turned into ids before anything is changed, so an unknown or ambiguous name leaves the sheet as
 * it was.
 */
export const objectKinds = {
  insert_shape: kind<{ readonly preset: string }>({
    fields: { preset: requirePreset },
    help: 'Puts a shape over the cells. `preset`: rect, ellipse, rightArrow …',
    // A function, so that the text is looked up when the step is made and not when the module
    // loads.
    step: () => tr('Insert Shape'),
    run(editor, { sheet, ranges: [range] }, { preset }) {
      const geometry = geometryOf(editor, sheet);
      // The shape covers the range exactly, so its size comes from the cells.
      const shape = { kind: 'shape', preset, label: tr('Shape'), box: boxOf(geometry, range!) } as const;
      insertObject(editor, sheet, tr('Insert Shape'), shape, geometry);
    },
  }),
  insert_picture: kind<PictureRecord>({
    fields: pictureChecks,
    help: 'Puts a picture over the cells, from the corner of the first one on: `path` is a PNG, JPEG, GIF or BMP file of the project; `width` or `height` in points, else its own size; `altText` says what it shows.',
    step: () => tr('Insert Picture'),
    run(editor, { sheet, ranges: [range] }, record) {
      // Comes first, so that a record that yields no picture fails before the sheet is touched.
      const { bytes, type, width, height, altText } = pictureOfRecord(record);
      const geometry = geometryOf(editor, sheet);
      // Only the corner of the range counts: the width and height of the picture replace those of
      // the cells, even where the range is larger or smaller.
      const box = { ...boxOf(geometry, range!), width, height };
      const picture = { kind: 'picture', label: tr('Picture'), box, bytes, type } as const;
      const id = insertObject(editor, sheet, tr('Insert Picture'), picture, geometry);
      // The alternative text is a format of its own and needs the id that the insertion returns.
      // The geometry is asked for again, since the insertion came in between.
      if (altText !== undefined) formatObjects(editor, sheet, [id], { altText }, geometryOf(editor, sheet));
    },
  }),
  insert_smartart: kind<{ readonly layout: string; readonly items?: readonly DiagramItem[] }>({
    fields: { layout: oneOf(...layoutNames), items: optional(outlineItems) },
    help: `Puts a diagram (SmartArt) over the cells. \`items\` are its texts, such as [{ level: 0, text: 'Director' }, { level: 1, text: 'Sales' }]. \`layout\`: ${layoutNames.join(', ')}.`,
    step: () => tr('Insert SmartArt'),
    run(editor, { sheet, ranges: [range] }, { layout, items }) {
      const geometry = geometryOf(editor, sheet);
      // Records name a layout, while the diagram wants its id. Missing items are passed on as
      // undefined, and insertObject deals with them.
      const diagram = { layoutId: layoutNamed(layout), items };
      const object = {
        kind: 'diagram',
        label: tr('Diagram'),
        box: boxOf(geometry, range!),
        diagram,
      } as const;
      insertObject(editor, sheet, tr('Insert SmartArt'), object, geometry);
    },
  }),
  edit_smartart: kind<{ readonly diagram: string; readonly change: DiagramEdit }>({
    fields: { diagram: requireString, change: diagramEdit },
    help: 'Changes a diagram, by its name: `change` is { do: "items", items } for all its texts, or { do: "layout" | "style" | "colors", id }.',
    step: () => tr('Edit SmartArt'),
    run(editor, { sheet }, { diagram, change }) {
      // The whole object is handed on here, not just its id as in most of the other edits.
      editDiagram(editor, sheet, objectNamed(editor, sheet, geometryOf(editor, sheet), diagram), change);
    },
    anywhere: always,
  }),
  move_object: kind<{ readonly object: string; readonly to: string }>({
    fields: { object: requireString, to: cellsToCover },
    help: 'Moves a chart, picture or shape, by its name: `to` is the cell of its top left corner, or the area that it is to cover.',
    step: () => tr('Move Object'),
    run(editor, { sheet }, { object, to }) {
      const geometry = geometryOf(editor, sheet);
      // The box is kept because it is needed twice: boxOver works out the new box from it, and
      // moveObjects compares the old place with the new one.
      const { id, box: before } = objectNamed(editor, sheet, geometry, object);
      const { sheet: other, box } = boxOver(editor, sheet, to, before);
      // `to` may name a sheet of its own, and boxOver tells which one that is. The check stands
      // before the move, so a refused record changes nothing.
      if (other.id !== sheet.id) throw new Error('An object stays on its sheet.');
      moveObjects(editor, sheet, [{ id, before, box }], geometry);
      // Has to come after the move, since what is attached to the object is to follow it to its
      // new place.
      followObjects(editor, sheet, [id], geometry);
    },
    anywhere: always,
  }),
  format_object: kind<{
    readonly object: string;
    readonly change?: FormatChange;
    readonly font?: ElementFont;
    /**
     * Undefined leaves the line around the letters alone, null takes it away, and a colour without
     * a width gets 1 pt.
     */
    readonly textOutline?: { readonly color: string; readonly widthPt?: number } | null;
    readonly align?: LettersChange['align'];
    readonly locked?: boolean;
    readonly printed?: boolean;
    readonly follows?: CellsFollowed;
  }>({
    fields: {
      object: requireString,
      change: optional(record(formatChecks)),
      font: optional(record(fontChecks)),
      textOutline: optional(orNull(record({ color: requireString, widthPt: optional(requirePositive) }))),
      align: optional(oneOf('left', 'center', 'right', 'justify')),
      locked: optionalBoolean,
      printed: optionalBoolean,
      follows: optional(oneOf('moveAndSize', 'move', 'nothing')),
    },
    help: 'Changes how a picture or shape looks, by its name: `change` may hold fill ({ type: solid, color }), outline ({ color, widthPt, dashStyle }), autoShapeType, altText, widthPt, heightPt, rotation and more; `font` is for its text: { fontName, fontSize, bold, italic, underline, color }, `textOutline` the line around its letters: { color, widthPt }, and `align` for its lines; `locked` tells whether the protection of the sheet holds it, `printed` whether it is printed; `follows` tells whether it moves and grows with its cells (moveAndSize), only moves with them (move), or does neither (nothing).',
    step: () => tr('Format Object'),
    // `duties` is whatever the pattern doesn't name: locked, printed and follows. A new field of
    // the record has to be named here as well, or it ends up among the duties and sets off
    // setDuties.
    run(editor, { sheet }, { object, change, font, textOutline, align, ...duties }) {
      const geometry = geometryOf(editor, sheet);
      const ids = [idNamed(editor, sheet, geometry, object)];
      if (change) {
        // Kept as a function because a change of the shape type has to run inside keepSites, which
        // needs to act around it.
        const format = () => formatObjects(editor, sheet, ids, change, geometry);
        // Another shape type can have other connection sites, so only then is keepSites involved.
        // A change of fill or size alone goes straight to formatObjects.
        if (change.autoShapeType === undefined) format();
        else keepSites(editor, sheet, ids, geometry, format);
        // A change may alter size or rotation, so followObjects runs after it, whichever way the
        // format was written.
        followObjects(editor, sheet, ids, geometry);
      }
      // Without this check each record would open a step for duties, even one that only changes a
      // font.
      if (Object.keys(duties).length > 0) setDuties(editor, sheet, ids, duties, geometry);
      // False when the record has no textOutline, and spreading false below adds nothing. With
      // null both values become null; with only a color of FF0000 they become FF0000 and 1.
      const outline = textOutline !== undefined && {
        textOutlineColor: textOutline?.color ?? null,
        textOutlineWidthPt: textOutline ? (textOutline.widthPt ?? 1) : null,
      };
      // Holds only what was asked for. An empty `look` or an undefined `align` is left out, so
      // that the count of keys below tells whether there is anything to write.
      const letters = {
        ...((font || outline) && { look: { ...font, ...outline } }),
        ...(align && { align }),
      };
      // Letters come last and apart from the duties, as they are written into the text of the
      // object and not into its anchor.
      if (Object.keys(letters).length > 0) formatLetters(editor, sheet, tr('Format Object'), ids, letters);
    },
    anywhere: always,
  }),
  link_object: kind<LinkTarget & { readonly object: string }>({
    fields: { object: requireString, address: optionalString, location: optionalString, tip: optionalString },
    help: 'Has a click on a picture or shape, by its name, lead to an `address` such as a page, or to a `location` such as Sheet2!A1; without either, its link goes.',
    step: () => tr('Hyperlink'),
    run(editor, { sheet }, { object, ...target }) {
      const id = idNamed(editor, sheet, geometryOf(editor, sheet), object);
      // Empty strings count as missing here. A record with only a tip, or with an address of '',
      // therefore passes undefined and removes the link; handed on as it is, linkObjects would
      // throw.
      linkObjects(editor, sheet, [id], target.address || target.location ? target : undefined);
    },
    anywhere: always,
  }),
  set_object_text: kind<{ readonly object: string; readonly text: string }>({
    fields: { object: requireString, text: requireString },
    help: 'Writes the text of a shape or text box, by its name. A text such as =A1 shows that of the cell.',
    step: () => tr('Edit Text'),
    run(editor, { sheet }, { object, text }) {
      const id = idNamed(editor, sheet, geometryOf(editor, sheet), object);
      // The first character alone decides: =A1 ties the shape to the cell, while A1 is typed as
      // plain text.
      if (text.startsWith('=')) linkShapeText(editor, sheet, id, text);
      else typeIntoShape(editor, sheet, id, text);
    },
    anywhere: always,
  }),
};
