// Charts in the text of Word documents: putting them in, and changing them with the data that they bring along.
import { addCarriedChart, type CarriedChart, shrunkChart } from '#charts/create/carried-chart.ts';
import { type ChartLink, chartGraphic, olderText, reframe, withFallback } from '#charts/create/chart-part.ts';
import {
  addEmbeddedChart,
  type EmbeddedChartEdit,
  editEmbeddedChart,
  type NewEmbeddedChart,
} from '#charts/create/embedded-chart.ts';
import { cannotChange } from '#charts/stored/refused.ts';
import { attribute } from '#core/lossless/attributes.ts';
import { create } from '#core/lossless/edit.ts';
import { walk } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode, sameNamespace, serialize } from '#core/lossless/node.ts';
import { parseElement } from '#core/lossless/parse.ts';
import { escapeText, escapeXml } from '#core/xml/entities.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { newDrawingId } from '#docx/edit/objects/drawing-ids.ts';
import { type Drawing, type DrawingPlace, findDrawing } from '#docx/edit/objects/find-drawing.ts';
import { declared, emu } from '#docx/edit/objects/namespaces.ts';
import { withPrefix } from '#docx/edit/parts/main-parts.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { lineWidthAt } from '#docx/edit/tables/grid/text-width.ts';
import { replaceWith } from '#docx/edit/typing/replace-selection.ts';
import { usualColorName, withColorNames } from '#drawing/colors/color-names.ts';
import { ensureTheme } from '#drawing/theme/theme-part.ts';
import { pictureRegister } from '#shapes/pictures/register-picture.ts';
import { tr } from '#types/tr.ts';
import { ownChartPart } from './own-chart.ts';

/** As large as most charts are, in points. */
const usualSize = { width: 432, height: 252 };

/** Puts a chart in the line before what is selected, no wider than the text there. */
export const insertChart =
  (chart: NewEmbeddedChart | CarriedChart): WordCommand =>
  edit => {
    const { range, document, parts, prefix } = edit;
    ensureTheme(parts, document.model.part);
    const owner = document.story.part;
    const room = lineWidthAt(document, range.start.paragraph);
    const usualWidth = Math.min(usualSize.width, room);
    const sized =
      'xml' in chart
        ? shrunkChart(chart, Math.min(chart.width, room))
        : { ...chart, width: usualWidth, height: (usualWidth * usualSize.height) / usualSize.width };
    const size = `cx="${emu(sized.width)}" cy="${emu(sized.height)}"`;
    const link =
      'xml' in sized ? addCarriedChart(parts, owner, sized) : addEmbeddedChart(parts, owner, sized);
    const name = tr('Chart {number}', { number: walk(document.tree, 'docPr').length + 1 });
    const drawing = `<w:drawing><wp:inline${declared('wp')} distT="0" distB="0" distL="0" distR="0"><wp:extent ${size}/><wp:effectExtent l="0" t="0" r="0" b="0"/><wp:docPr id="${newDrawingId(edit)}" name="${escapeXml(name)}"/><wp:cNvGraphicFramePr/>${serialize(chartGraphic(link))}</wp:inline></w:drawing>`;
    const shown = serialize(withFallback(parseElement(drawing), link, () => olderWords('w:t')));
    const node = parseElement(withPrefix(`<w:r>${shown}</w:r>`, prefix));
    const at = { start: range.start, end: range.start };
    return { anchor: replaceWith(edit, at, [{ content: [node] }]).caret };
  };

/** The part with the chart that a drawing shows; nothing for other drawings. */
export function chartPartOf(
  document: WordEditingDocument,
  { paragraph, ...place }: DrawingPlace,
): string | undefined {
  const node = document.paragraphs[paragraph]?.node;
  const found = node && findDrawing(node, place);
  return found && chartPartIn(document, found);
}

export function chartPartIn(
  { package: source, story }: WordEditingDocument,
  { drawing }: Drawing,
): string | undefined {
  const id = attribute(walk(drawing, 'chart')[0], 'id');
  const link = source
    .relationships(story.part)
    .find(each => each.id === id && !each.external && /\/chart(?:Ex)?$/.test(each.type));
  return link && source.has(link.target) ? source.partName(link.target) : undefined;
}

/** The chart's data have to be loaded before (`setChartWorkbooks`) where the edit asks for cells. */
export const editChart =
  (place: DrawingPlace, { change, ...data }: EmbeddedChartEdit): WordCommand =>
  edit => {
    const shown = chartPartOf(edit.document, place);
    if (!shown) throw cannotChange();
    const part = ownChartPart(edit, place, shown);
    const named = change && withColorNames(change, usualColorName);
    const picture = pictureRegister(edit.parts, part, 'word/media/');
    const owner = edit.document.story.part;
    const link = editEmbeddedChart(
      { parts: edit.parts, owner, part },
      { change: named ?? null, ...data },
      { picture },
    );
    if (link) showChart(edit, place, link);
    return undefined;
  };

/** Has a drawing show another chart. A save leaves out the one before, where no other drawing shows it. */
function showChart(edit: WordEdit, place: DrawingPlace, link: ChartLink): void {
  const found = findDrawing(edit.paragraph(place.paragraph), place);
  const run = found?.around.findLast(each => hasLocalName(each, 'r'));
  if (!found || !run) throw cannotChange();
  reframe(run, found.drawing, link, () => olderWords(sameNamespace(run, 't')));
}

/** What programs show that don't know the kind of the chart. */
const olderWords = (name: string): LosslessNode => create(name, {}, [escapeText(olderText())]);
