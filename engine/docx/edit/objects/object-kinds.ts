// The edits of pictures, shapes and text boxes. An object is meant by its name, as the Selection Pane shows it.

import { type DataTable, dataTable } from '#charts/create/default-data.ts';
import type { SeriesSource } from '#charts/data/series-source.ts';
import { type ChartFormName, chartFormNames } from '#charts/design/forms.ts';
import { type ChartEdit, chartEditChecks, seriesSource } from '#charts/edit/chart-edit.ts';
import { listOf, record } from '#core/checks/list-checks.ts';
import { oneOf, optional, optionalString, requireNumber, requireString } from '#core/checks/value-checks.ts';
import { attribute } from '#core/lossless/attributes.ts';
import { first } from '#core/lossless/find.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import type { NewShape } from '#docx/edit/objects/shapes/new-look.ts';
import { always, kind } from '#docx/edit/records/edit-kind.ts';
import { requirePreset } from '#drawing/geometry/preset-shapes.ts';
import { type PictureRecord, pictureChecks, pictureOfRecord } from '#objects/placed/picture-record.ts';
import type { FormatChange } from '#shapes/format/object-format.ts';
import { formatChecks } from '#shapes/format/write-format.ts';
import { type DiagramItem, outlineItems } from '#smartart/data/outline.ts';
import { type DiagramEdit, diagramEdit } from '#smartart/edit/diagram-edit.ts';
import { layoutNamed, layoutNames } from '#smartart/gallery/layouts.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { editChart, insertChart } from './charts/chart-commands.ts';
import { editDiagram, insertDiagram } from './diagrams/diagram-commands.ts';
import { type DrawingPlace, drawingsIn } from './find-drawing.ts';
import { formatObjects } from './format/format-objects.ts';
import { insertPicture } from './pictures/new-picture.ts';
import { insertShape } from './shapes/new-shape.ts';

/**
 * Finds the one drawing with this name, so that an edit can be written without knowing ids or
 * positions. The comparison is exact, so case and spaces count. It has to run on the document that
 * is about to be edited, because the place it returns is made of positions that earlier edits may
 * have shifted.
 */
function placeNamed({ paragraphs }: WordEditingDocument, name: string): DrawingPlace {
  // Drawings are numbered from 0 within their paragraph, so the second drawing of the third
  // paragraph becomes paragraph 2 with the id `#drawing@1`. A drawing without a name matches
  // nothing.
  const found = paragraphs.flatMap(({ node }, paragraph) =>
    [...drawingsIn(node)].flatMap(({ position }, at) =>
      attribute(first(position, 'docPr'), 'name') === name ? [{ paragraph, id: `#drawing@${at}` }] : [],
    ),
  );
  // Names need not be unique in a document. With several matches it throws instead of taking the
  // first, as the edit could otherwise change the wrong object.
  if (found.length === 1) return found[0]!;
  throw new UserFacingError(
    found.length === 0
      ? tr('There is no object “{name}”.', { name })
      : tr('Several objects are called “{name}”. Give them names of their own first.', { name }),
  );
}

/**
 * Each entry ties the checks of its input to a help text, a step name and the command to run.
 * Kinds that insert build their command from the input alone, while those that change something
 * also take the document, to turn the object's name into a place first.
 */
export const objectKinds = {
  insert_chart: kind<{
    readonly form: ChartFormName;
    readonly data?: DataTable;
    /**
     * An alternative to one shared table: every series names its own cells, as scatter and bubble
     * charts may need.
     */
    readonly series?: readonly SeriesSource[];
    readonly title?: string;
  }>({
    fields: {
      form: oneOf(...chartFormNames),
      title: optionalString,
      data: optional(dataTable),
      series: optional(listOf(seriesSource)),
    },
    help: `Puts a chart into the line before the text, or alone into an empty paragraph. \`data\` are rows of cells: the first row names the series, the first column the categories. Where series of a scatter or bubble chart have places of their own, \`series\` names the cells of each: { name: '=B1', categories: '=A2:A4', values: '=B2:B4', sizes: '=C2:C4' }. \`form\`: ${chartFormNames.join(', ')}.`,
    step: () => tr('Insert Chart'),
    command: chart => insertChart(chart),
  }),
  edit_chart: kind<{ readonly chart: string; readonly data?: DataTable; readonly change?: ChartEdit }>({
    fields: { chart: requireString, data: optional(dataTable), change: optional(record(chartEditChecks)) },
    help: 'Changes a chart, by its name. `data` are new numbers for it, as insert_chart takes them; its series keep their looks. `change` may hold form, switched, colors, and elements by their names: title ({ text }), legend ({ position } or null), axis:0 ({ min, max }), series:0 ({ fill }), series:0/labels ({ showPercent: true }), series:0/point:2 …',
    step: () => tr('Format Chart'),
    // The name only serves to find the chart; what is left, `data` and `change`, goes on as the
    // edit. Both are optional, so either can be given alone.
    command: ({ chart, ...edit }, document) => editChart(placeNamed(document, chart), edit),
    anywhere: always,
  }),
  insert_smartart: kind<{ readonly layout: string; readonly items?: readonly DiagramItem[] }>({
    fields: { layout: oneOf(...layoutNames), items: optional(outlineItems) },
    help: `Puts a diagram (SmartArt) into the line before the text, or alone into an empty paragraph. \`items\` are its texts, such as [{ level: 0, text: 'Director' }, { level: 1, text: 'Sales' }]. \`layout\`: ${layoutNames.join(', ')}.`,
    step: () => tr('Insert SmartArt'),
    // The layout arrives as a name from `layoutNames` and is turned into the id that the command
    // expects.
    command: ({ layout, items }) => insertDiagram({ layoutId: layoutNamed(layout), items }),
  }),
  edit_smartart: kind<{ readonly diagram: string; readonly change: DiagramEdit }>({
    fields: { diagram: requireString, change: diagramEdit },
    help: 'Changes a diagram, by its name: `change` is { do: "items", items } for all its texts, or { do: "layout" | "style" | "colors", id }.',
    step: () => tr('Edit SmartArt'),
    command: ({ diagram, change }, document) => editDiagram(placeNamed(document, diagram), change),
    anywhere: always,
  }),
  insert_picture: kind<PictureRecord>({
    fields: pictureChecks,
    help: 'Puts a picture into the line before the text, or alone into an empty paragraph: `path` is a PNG, JPEG, GIF or BMP file of the project; `width` or `height` in points, else its own size; `altText` says what it shows.',
    step: () => tr('Insert Picture'),
    command: picture => insertPicture(pictureOfRecord(picture)),
    before: true,
  }),
  insert_shape: kind<Pick<NewShape, 'preset' | 'width' | 'height'>>({
    fields: { preset: optional(requirePreset), width: requireNumber, height: requireNumber },
    help: 'Puts a shape on the text (`preset`: rect, ellipse, line, rightArrow …) or, without a preset, a text box beside it. Points.',
    // The missing preset decides both the step name here and what is inserted below, so the two
    // have to follow the same rule.
    step: ({ preset }) => (preset === undefined ? tr('Insert Text Box') : tr('Insert Shape')),
    // `preset` is left out altogether when it is not given, instead of being passed as undefined.
    // No position is passed either, so `insertShape` decides where the object goes.
    command: ({ preset, width, height }) => insertShape({ width, height, ...(preset && { preset }) }),
  }),
  format_object: kind<{ readonly object: string; readonly change: FormatChange }>({
    fields: { object: requireString, change: record(formatChecks) },
    help: 'Changes how a picture or shape looks, by its name: `change` may hold fill ({ type: solid, color }), outline ({ color, widthPt, dashStyle }), autoShapeType, altText, widthPt, heightPt, rotation and more.',
    step: () => tr('Format Object'),
    // The command takes a list of places, but a name stands for exactly one object, so the list
    // has one entry. An unknown or repeated name throws before any command is made.
    command: ({ object, change }, document) => formatObjects([placeNamed(document, object)], change),
    anywhere: always,
  }),
};
