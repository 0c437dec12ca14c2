// Reads what a graphic frame holds: a table, a chart, a diagram or an object of another program.

import { type ChartParts, storedChart } from '#charts/stored-chart.ts';
import { readLinkedFile } from '#core/linked-files/linked-file.ts';
import { attr, attrIfAny, booleanAttr, child, descendants, type XmlNode } from '#core/xml/node.ts';
import type { Fill } from '#drawing/model/paint.ts';
import type { OleLink, SlideShape } from '#pptx/deck-model/shape.ts';
import { relationshipIdOf } from '#pptx/reading/package/part-tree.ts';
import type { PartContext } from '#pptx/reading/part-context.ts';
import { readPicture } from '#pptx/reading/pictures/blip-look.ts';
import type { ReadPicture } from '#pptx/reading/pictures/picture-store.ts';
import { readTable } from '#pptx/reading/tables/read-table.ts';
import { readRangeLabels } from '#pptx/stored/links/range-labels.ts';
import { expanded } from '#pptx/stored/markup/chosen-content.ts';
import { diagramScene } from '#smartart/drawing/scene.ts';
import { diagramFacts } from '#smartart/model/diagram-facts.ts';
import type { LevelSource } from '#text/reading/level-styles.ts';
import { withPicture } from './appearance.ts';
import { findOlderDiagram } from './older-diagram.ts';

type FrameFields = Pick<SlideShape, 'shapeType'> & Partial<SlideShape>;

/** The kind of a frame with the fields that its content gives. */
export function readFrame(
  frame: XmlNode,
  { context, textBox }: { readonly context: PartContext; readonly textBox: LevelSource },
): FrameFields {
  // The content is told by the element found in `graphicData`, tried in a fixed order; the first
  // match decides. The `uri` only serves to tell two sorts of charts apart.
  const data = child(child(frame, 'graphic'), 'graphicData');
  const uri = attr(data, 'uri');
  const table = child(data, 'tbl');
  if (table !== undefined) return { shapeType: 'TABLE', tableData: readTable(table, textBox, context) };
  const chart = child(data, 'chart');
  if (chart !== undefined) return readChart(chart, uri, context);
  const diagram = child(data, 'relIds');
  if (diagram !== undefined) return readDiagram(diagram, context);
  const older = child(data, 'legacyDrawing');
  if (older !== undefined) {
    // If the older drawing can't be found, the frame is not yet given up: it may still be read as
    // an object, or end as a plain frame.
    const olderDrawing = findOlderDiagram(attr(older, 'spid'), context.path, context.package);
    if (olderDrawing) return { shapeType: 'DIAGRAM', diagram: { olderDrawing } };
  }
  // Files often wrap `oleObj` in alternate content, so it is looked for among the expanded
  // children. Its picture may lie deeper, hence the search through all descendants.
  const object = expanded(data?.children ?? []).find(each => each.name === 'oleObj');
  if (object !== undefined) return readObject(object, descendants(data, 'pic')[0], context);
  return { shapeType: 'GRAPHIC_FRAME' };
}

function readChart(chart: XmlNode, uri: string, context: PartContext): FrameFields {
  const link = context.package.link(context.path, relationshipIdOf(chart));
  const extended = uri.includes('/chartex');
  // The relationship must stay inside the package and be of the kind that the `uri` calls for.
  // Otherwise the frame remains a chart, but without `chartData`.
  const right = link && !link.external && link.kind === (extended ? 'chartEx' : 'chart');
  if (!right) return { shapeType: 'CHART' };
  const partPath = link.target;
  const { theme, colors } = context;
  const pictured = (fill: Fill) => {
    // Bars may be piles of pictures, as high as these are.
    const imageSize = context.pictures.shownSize(partPath, fill.imageRelationshipId);
    // Picture ids in a chart belong to the chart's part, so the path is exchanged before the
    // lookup. The rest of the context stays, which lets fills from the theme's style still find
    // the theme's pictures.
    return {
      ...(withPicture(fill, { ...context, path: partPath }) ?? fill),
      ...(imageSize && { imageSize }),
    };
  };
  const around = { theme, formats: theme.format, colors, withPicture: pictured };
  const drawn = storedChart(() => chartParts(partPath, context), around);
  // Only an external relationship counts as a linked file; a workbook embedded in the presentation
  // gives no `linkedFile`, and then `updatesItself` is not asked for either.
  const linkedFile = context.package
    .links(partPath)
    .find(({ external, kind }) => external && (kind === 'package' || kind === 'oleObject'))?.target;
  return {
    shapeType: 'CHART',
    chartData: {
      partPath,
      extended,
      ...(linkedFile && { linkedFile }),
      ...(linkedFile && updatesItself(context.package.treeOnce(partPath)) && { updatesItself: true }),
      ...(drawn && { chart: drawn }),
    },
  };
}

function updatesItself(root: XmlNode | undefined): boolean {
  // The two sorts of charts differ here: one has `externalData` inside `chartData`, the other
  // directly under the root. Likewise `autoUpdate` is either an element with a `val` or an
  // attribute; if neither is stated, the answer is no.
  const data = child(child(root, 'chartData') ?? root, 'externalData');
  return booleanAttr(child(data, 'autoUpdate'), 'val') ?? booleanAttr(data, 'autoUpdate') ?? false;
}

/**
 * Collects the trees of a chart's part and of the parts it leads to. Those that it has no
 * relationship to stay undefined. `readChart` passes this as a function, so nothing is gathered
 * until `storedChart` calls it.
 */
function chartParts(path: string, context: PartContext): ChartParts {
  const { package: deck } = context;
  const override = deck.related(path, 'themeOverride');
  const drawing = deck.related(path, 'chartUserShapes');
  const style = deck.related(path, 'chartStyle');
  const palette = deck.related(path, 'chartColorStyle');
  return {
    root: deck.treeOnce(path),
    themeOverride: override === undefined ? undefined : deck.treeOnce(override),
    style: style === undefined ? undefined : deck.treeOnce(style),
    palette: palette === undefined ? undefined : deck.treeOnce(palette),
    drawing: drawing === undefined ? undefined : chartDrawing(drawing, context),
  };
}

/** The shapes over a chart, with their pictures. */
function chartDrawing(part: string, { package: deck, pictures }: PartContext): ChartParts['drawing'] {
  const root = deck.treeOnce(part);
  if (!root) return undefined;
  // Pictures are keyed by relationship id, the name by which the shapes in this drawing refer to
  // them. Images that can't be found are left out.
  const found = deck.links(part).flatMap(({ id, kind }) => {
    const picture = kind === 'image' ? pictures.embedded(part, id) : undefined;
    return picture ? [[id, { type: 'picture' as const, ...picture }] as const] : [];
  });
  return {
    part,
    root,
    ...(found.length > 0 && { pictures: Object.fromEntries(found) }),
  };
}

function readDiagram(ids: XmlNode, context: PartContext): FrameFields {
  // The attributes of `relIds` hold relationship ids of the slide's part. A path returned here may
  // still name a part that the package lacks, so the code below checks with `parts.has` before it
  // reads a tree.
  const part = (name: string) => {
    const link = context.package.link(context.path, attrIfAny(ids, name));
    return link && !link.external ? link.target : undefined;
  };
  const dataPart = part('dm');
  const parts: Record<string, unknown> = {
    dataPart,
    layoutPart: part('lo'),
    quickStylePart: part('qs'),
    colorsPart: part('cs'),
    drawingPart: dataPart && drawingOf(dataPart, context),
  };
  // Absent parts lose their key altogether instead of keeping one with the value undefined.
  for (const key of Object.keys(parts)) if (parts[key] === undefined) delete parts[key];
  const data =
    dataPart && context.package.parts.has(dataPart) ? context.package.treeOnce(dataPart) : undefined;
  const style = part('qs');
  const scene = style && context.package.parts.has(style) && diagramScene(context.package.treeOnce(style));
  return {
    shapeType: 'DIAGRAM',
    diagram: { ...parts, ...(scene && { scene }), ...(data && diagramFacts(data)) },
  };
}

/**
 * The part with the diagram's last drawing: the data part names it by a relationship of the slide. Files that don't
 * say pair the two by their numbers. Many diagrams have none, and that of another one beside them is not theirs.
 */
function drawingOf(dataPart: string, context: PartContext): string | undefined {
  const named = drawingNamedBy(dataPart, context);
  if (named) return named;
  const links = context.package.links(context.path);
  // Drawings that other diagrams on the slide lay claim to. If data1.xml names drawing1.xml and
  // data2.xml names nothing, drawing1.xml is ruled out for data2.xml, which then has no drawing
  // unless another is left over.
  const others = links
    .filter(({ kind, target }) => kind === 'diagramData' && target !== dataPart)
    .map(({ target }) => drawingNamedBy(target, context));
  const number = /data(\d+)\.xml$/i.exec(dataPart)?.[1];
  const drawings = links.filter(
    ({ kind, target }) =>
      kind === 'diagramDrawing' && context.package.parts.has(target) && !others.includes(target),
  );
  // For data3.xml, drawing3.xml is preferred among those left. If there is none with that number,
  // the first one left is taken.
  return (drawings.find(link => link.target.endsWith(`drawing${number}.xml`)) ?? drawings[0])?.target;
}

function drawingNamedBy(dataPart: string, context: PartContext): string | undefined {
  if (!context.package.parts.has(dataPart)) return undefined;
  const reference = descendants(context.package.tree(dataPart), 'dataModelExt')[0];
  // The id stands in the data part but is resolved against the slide, whose relationships lead to
  // the drawing. An id that leads to another kind of part, or to one that isn't there, counts as
  // not named, so that `drawingOf` goes on to compare numbers.
  const named = context.package.link(context.path, attrIfAny(reference, 'relId'));
  const isDrawing = named?.kind === 'diagramDrawing' && context.package.parts.has(named.target);
  return isDrawing ? named.target : undefined;
}

/** `picture` shows the object to programs that can't draw it; older files keep it in a drawing of their own. */
function readObject(object: XmlNode, picture: XmlNode | undefined, context: PartContext): FrameFields {
  const link = context.package.link(context.path, relationshipIdOf(object));
  const progId = attrIfAny(object, 'progId');
  const linked = child(object, 'link');
  // Linked takes both a `link` element and an external relationship. An internal relationship
  // gives `partPath` instead, so an object never gets both.
  const oleLink = linked && link?.external ? readOleLink(link.target, linked, progId) : undefined;
  return {
    shapeType: 'EMBEDDED_OLE_OBJECT',
    ole: {
      ...(progId && { progId }),
      ...(link && !link.external && { partPath: link.target }),
      showAsIcon: booleanAttr(object, 'showAsIcon') ?? false,
    },
    ...(oleLink && { oleLink }),
    ...(picture
      ? readPicture(child(picture, 'blipFill'), context)
      : readLegacyPicture(attr(object, 'spid'), context)),
  };
}

/** The picture of the VML shape with that id, in a drawing that the part links to. */
function readLegacyPicture(shapeId: string, context: PartContext): ReadPicture | undefined {
  // Without an id there is no shape to look for, so the drawings are not searched.
  if (shapeId === '') return undefined;
  for (const { kind, target } of context.package.links(context.path)) {
    if (kind !== 'vmlDrawing') continue;
    // A shape that has a name keeps its number in an attribute of its own.
    const shape = descendants(context.package.tree(target), 'shape').find(
      each => attr(each, 'id') === shapeId || attrIfAny(each, 'spid') === shapeId,
    );
    const image = child(shape, 'imagedata');
    // The id is resolved against the drawing that holds the shape, not against the slide. If no
    // picture comes of it, the next drawing is tried.
    const picture = context.pictures.embedded(target, attrIfAny(image, 'relid') ?? attrIfAny(image, 'id'));
    if (picture !== undefined) return picture;
  }
  return undefined;
}

/** A link names a file and, for a workbook, the cells in it after a `!`. */
function readOleLink(target: string, link: XmlNode, progId: string | undefined): OleLink | undefined {
  const file = readLinkedFile(target);
  const labels = readRangeLabels(link);
  // A target that can't be read as a file gives no link at all, even if labels were found. Labels,
  // program and automatic updates are added only where stated.
  return (
    file && {
      ...file,
      ...(labels && { labels }),
      ...(progId && { progId }),
      ...(booleanAttr(link, 'updateAutomatic') && { autoUpdate: true }),
    }
  );
}
