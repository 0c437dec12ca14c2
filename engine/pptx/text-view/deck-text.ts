// A presentation as lines of text, which name slides and shapes as edits do.
import { chartText } from '#charts/edit/facts/chart-text.ts';
import type { SlideLink } from '#drawing/model/links.ts';
import { effectName } from '#pptx/animations/effect-catalog.ts';
import { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import type { AnimationEffect } from '#pptx/deck-model/animations.ts';
import type { SlideComment, SlideCommentReply } from '#pptx/deck-model/comments.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { SlideTransition } from '#pptx/deck-model/slide.ts';
import type { SlideTableCell } from '#pptx/deck-model/table.ts';
import { layoutLines } from '#pptx/generate/layouts/placeholder-keys.ts';
import { layoutCapacities } from '#pptx/generate/quality/layout-capacities.ts';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import { changeDeckParts } from '#pptx/stored/package/deck-store.ts';
import { LazyPartMap } from '#pptx/stored/package/lazy-part-map.ts';
import { getPartXml, type PartMap } from '#pptx/stored/package/part-map.ts';
import { readTags } from '#pptx/tags/tags.ts';
import { diagramText } from '#smartart/model/diagram-text.ts';

/** With `withGeometry`, each shape tells its box in points, and those without text are listed, too. */
export function deckText(bytes: Uint8Array, withGeometry = false): string[] {
  // One part map serves the parser, the tags and the layout lines, so all of them read the same
  // package.
  const parts = new LazyPartMap(bytes);
  const deck = parsePptx(parts, { mediaBytes: true });
  const { dimensions, slides } = deck;
  const tagsOf = tagTexts(parts);
  // The order is fixed: size, tags of the presentation, layouts, then each slide with its shapes
  // before its tags, transition, animations, notes and comments. Parts that have nothing to tell
  // spread an empty array and so leave no blank line.
  return [
    `Slide size: ${Math.round(dimensions.width)} × ${Math.round(dimensions.height)} pt`,
    ...tagsLine(tagsOf('/ppt/presentation.xml')),
    ...layoutLines(new PptxBuilder(parts), layoutCapacities(deck)),
    ...slides.flatMap(({ index, hidden, partPath, shapes, notes, comments, transition, animations = [] }) => [
      `# Slide ${index + 1} (slideIndex ${index})`,
      ...(hidden ? ['Hidden in the show'] : []),
      ...shapes.flatMap(shape =>
        shape.sourceLayer || isDrawnItem(shape, shapes) ? [] : shapeLine(shape, withGeometry),
      ),
      ...tagsLine(tagsOf(partPath, shapes)),
      ...(transition && transition.kind !== 'none' ? [`Transition: ${transitionText(transition)}`] : []),
      ...(animations.length > 0
        ? [`Animations by their places: ${animations.map(effectText).join('; ')}`]
        : []),
      ...(notes?.text.trim() ? [`Speaker notes: ${onOneLine(notes.text, ' / ')}`] : []),
      ...(comments ?? []).map(commentText),
    ]),
  ];
}

/** What shows the items of a diagram is changed with that. */
const isDrawnItem = ({ smartArtPointId }: SlideShape, shapes: readonly SlideShape[]): boolean =>
  smartArtPointId !== undefined &&
  shapes.some(({ diagram }) => diagram?.items?.some(({ id }) => id === smartArtPointId));

/** With its answers, by the id that edits take. */
function commentText({ id, shapeId, resolved, replies, ...comment }: SlideComment): string {
  const place = `${resolved ? ' (resolved)' : ''}${shapeId === undefined ? '' : ` on shape ${shapeId}`}`;
  // Serves the comment and its answers alike. Without an author only the colon and the text
  // remain, and line breaks become slashes so that a comment stays on one line.
  const said = ({ author, text }: SlideCommentReply) =>
    `${author ? ` by ${author.name}` : ''}: ${onOneLine(text, ' / ')}`;
  const answers = replies.map(reply => `; answer${said(reply)}`);
  // A resolved comment 7 on shape 4 with one answer reads "Comment 7 (resolved) on shape 4 by Ann:
  // Check this; answer by Bob: Done".
  return `Comment ${id}${place}${said({ id, ...comment })}${answers.join('')}`;
}

const seconds = (ms: number) => `${ms / 1000} s`;

/**
 * Options are told by their stored names and values, then the times: a push with `dir` l and 700
 * ms gives "push, dir l, 0.7 s". The times are compared with undefined, so a stored 0 is still
 * told, as "0 s".
 */
function transitionText({ kind, options, durationMs, advanceAfterMs }: SlideTransition): string {
  const details = Object.entries(options).map(([name, value]) => `${name} ${value}`);
  if (durationMs !== undefined) details.push(seconds(durationMs));
  if (advanceAfterMs !== undefined) details.push(`goes on after ${seconds(advanceAfterMs)}`);
  return [kind, ...details].join(', ');
}

const starts = {
  onClick: 'on click',
  withPrevious: 'with the one before',
  afterPrevious: 'after the one before',
};

/**
 * `place` is the index that `map` hands over in `deckText`, so it counts from 0 within the slide's
 * whole list. Filtering or sorting that list first would shift the places.
 */
function effectText(effect: AnimationEffect, place: number): string {
  const { shapeId, paragraphs, trigger, start, delayMs, durationMs } = effect;
  // `paragraphs` holds a first and a last number. A pair 1, 1 gives "paragraph 1", a pair 1, 3
  // gives "paragraphs 1–3", and no pair means that the shape is named alone. The test against
  // undefined lets paragraph 0 through.
  const [first, last] = paragraphs ?? [];
  const part =
    first === undefined ? '' : first === last ? ` paragraph ${first}` : ` paragraphs ${first}–${last}`;
  // A trigger shape takes precedence over `start`, which is then not told. Delay and duration are
  // left out when they are 0.
  const details = [
    effectName(effect),
    `shape ${shapeId}${part}`,
    trigger === undefined ? starts[start] : `on a click on shape ${trigger}`,
    ...(delayMs > 0 ? [`${seconds(delayMs)} later`] : []),
    ...(durationMs > 0 ? [seconds(durationMs)] : []),
  ];
  return `${place}: ${details.join(', ')}`;
}

/** Finds the tags of a part and its shapes; parts that lead to none aren't looked through. */
function tagTexts(parts: PartMap) {
  return (part: string, shapes: readonly SlideShape[] = []): readonly string[] => {
    // A plain text search comes first, so a part whose markup never mentions the list costs no
    // further reading.
    if (!getPartXml(parts, part)?.includes('custDataLst')) return [];
    // The undefined entry stands for the part itself and comes first. Shapes with a `sourceLayer`
    // are left out, as they are from the shape lines.
    const owners = [undefined, ...shapes.flatMap(({ id, sourceLayer }) => (sourceLayer ? [] : String(id)))];
    return changeDeckParts(parts, staged =>
      owners.flatMap(shapeId => {
        // Part paths start with a slash here, but `readTags` is given them without it:
        // "ppt/presentation.xml". `shapeId` is left off entirely for the part's own tags.
        const tags = readTags(staged, { part: part.slice(1), ...(shapeId !== undefined && { shapeId }) });
        const names = [...tags].map(([name, value]) => `${name}=${value}`);
        return names.length > 0
          ? [`${shapeId === undefined ? '' : `shape ${shapeId}: `}${names.join(', ')}`]
          : [];
      }),
    );
  };
}

/**
 * Values may hold line breaks, so the joined text is flattened as a whole. An empty list gives no
 * line at all.
 */
const tagsLine = (tags: readonly string[]): string[] =>
  tags.length > 0 ? [`Tags of programs: ${onOneLine(tags.join('; '), ' / ')}`] : [];

/**
 * Gives an array of one line or none, which `flatMap` in `deckText` merges, so shapes with nothing
 * to tell vanish.
 */
function shapeLine(shape: SlideShape, withGeometry: boolean): string[] {
  const [left, top, width, height] = [shape.left, shape.top, shape.width, shape.height].map(Math.round);
  const text = textOf(shape);
  const box = withGeometry ? ` @ ${left},${top} ${width}×${height}` : '';
  const links = shapeLinks(shape);
  // With geometry `box` is never empty, so this drops shapes only when boxes weren't asked for. A
  // shape with a link but no text keeps its line.
  if (!text && !box && !links) return [];
  // Whoever changed the text since then has seen to it.
  const isCrowded = shape.translatedLength === shape.textContent.length;
  // Equal lengths are taken to mean that the text is still the translated one: 40 then and 38 now
  // drops the note. A shape without `translatedLength` never gets it.
  const crowded = isCrowded ? ' [its translation is longer than its box]' : '';
  return [`- shape ${shape.id} "${shape.name}"${box}${text && `: ${text}`}${links}${crowded}`];
}

/** Line breaks, with the blanks around them, give way to `mark`. */
const onOneLine = (text: string, mark: string) => text.replace(/[^\S\n\v]*[\r\n\v]+\s*/g, mark).trim();

/**
 * Breaks inside a cell get a mark of their own, because the slash already divides the rows of a
 * table.
 */
const cellText = ({ text }: SlideTableCell) => onOneLine(text, ' ⏎ ');

/**
 * The first content found wins: chart, then diagram, then table, then plain text. A diagram counts
 * only if it has `items`; otherwise the later cases are tried.
 */
function textOf({ tableData, textContent, chartData, diagram }: SlideShape): string {
  if (chartData?.chart) return chartText(chartData.chart);
  if (diagram?.items) return diagramText(diagram);
  if (!tableData) return onOneLine(textContent, ' / ');
  // Two rows of two cells read "a | b / c | d". Empty cells keep their dividers, so columns can
  // still be counted.
  return tableData.rowData
    .map(({ cells }) => cells.map(cellText).join(' | '))
    .join(' / ')
    .trim();
}

/** The links of a shape and its text as the end of its line; empty where there are none. */
export function shapeLinks(
  shape: Pick<SlideShape, 'hyperlink' | 'hoverHyperlink' | 'textLines' | 'tableData'>,
): string {
  const { hyperlink, hoverHyperlink, textLines = [], tableData } = shape;
  const links: string[] = [];
  if (hyperlink) links.push(`shape click → ${linkTarget(hyperlink)}`);
  if (hoverHyperlink) links.push(`shape mouse-over → ${linkTarget(hoverHyperlink)}`);
  // Runs without text are passed over, since the text is what names the link in the line.
  for (const { text, hyperlink: link } of textLines.flatMap(({ runs = [] }) => runs))
    if (link && text) links.push(`"${text}" → ${linkTarget(link)}`);
  tableData?.rowData.forEach(({ cells }, row) => {
    cells.forEach((cell, column) => {
      const own = cell.hyperlink ? [cell.hyperlink] : [];
      // Links on pieces of a cell's text take the place of the cell's own link, which is told only
      // when there are no such pieces. Rows and columns count from 0.
      const spans = cell.hyperlinkSpans?.map(({ link }) => link) ?? [];
      for (const link of spans.length > 0 ? spans : own)
        links.push(`cell row ${row} col ${column} "${cellText(cell)}" → ${linkTarget(link)}`);
    });
  });
  // The leading space belongs to the result, because `shapeLine` appends it directly to the text
  // before it.
  return links.length > 0 ? ` [links: ${links.join('; ')}]` : '';
}

/**
 * Gives the words after the arrow. Slides are counted from 1 here, so index 2 becomes "slide 3".
 * There is no default case, so a new kind of link needs a case of its own.
 */
export function linkTarget(link: SlideLink): string {
  switch (link.kind) {
    case 'url':
      return link.url;
    case 'slide':
      return `slide ${link.slideIndex + 1}`;
    case 'jump':
      return link.jump;
    case 'program':
      return `program ${link.path}`;
    case 'macro':
      return link.name;
    case 'customShow':
      return `custom show ${link.showId}`;
  }
}
