// Large pale words behind the text of every page: they stand in the headers, where other programs look for them.
import { opened, remove } from '#core/lossless/edit.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { parseElement } from '#core/lossless/parse.ts';
import { escapeXml } from '#core/xml/entities.ts';
import { withPrefix } from '#docx/edit/parts/main-parts.ts';
import { prefixOfRoot } from '#docx/edit/parts/word-prefix.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import type { WordDocumentModel } from '#docx/model/document.ts';
import type { StoryKind } from '#docx/model/section.ts';
import { newHeader } from './edit-header.ts';

/** By this beginning of its shape's id a watermark is known. */
const shapeId = 'PowerPlusWaterMarkObject';

const namespaces =
  'xmlns:v="urn:schemas-microsoft-com:vml" xmlns:o="urn:schemas-microsoft-com:office:office"';

const shapeType = `<v:shapetype id="_x0000_t136" coordsize="21600,21600" o:spt="136" adj="10800" path="m@7,l@8,m@5,21600l@6,21600e"><v:formulas><v:f eqn="sum #0 0 10800"/><v:f eqn="prod #0 2 1"/><v:f eqn="sum 21600 0 @1"/><v:f eqn="sum 0 0 @2"/><v:f eqn="sum 21600 0 @3"/><v:f eqn="if @0 @3 0"/><v:f eqn="if @0 21600 @1"/><v:f eqn="if @0 0 @2"/><v:f eqn="if @0 @4 21600"/></v:formulas><v:path textpathok="t" o:connecttype="rect"/><v:textpath on="t" fitshape="t"/></v:shapetype>`;

/** As wide as the text of a usual page, and as high as the words ask for then. */
const width = 460;

function watermarkXml(text: string, number: number): string {
  const height = Math.round(Math.min((width * 1.9) / Math.max(text.length, 4), 190));
  const style = `position:absolute;margin-left:0;margin-top:0;width:${width}pt;height:${height}pt;rotation:315;z-index:-251658752;mso-position-horizontal:center;mso-position-horizontal-relative:margin;mso-position-vertical:center;mso-position-vertical-relative:margin`;
  return `<w:r><w:rPr><w:noProof/></w:rPr><w:pict ${namespaces}>${shapeType}<v:shape id="${shapeId}${number}" o:spid="_x0000_s${2049 + number}" type="#_x0000_t136" style="${style}" o:allowincell="f" fillcolor="silver" stroked="f"><v:fill opacity=".5"/><v:textpath style="font-family:&quot;Calibri&quot;;font-size:1pt" string="${escapeXml(text)}"/></v:shape></w:pict></w:r>`;
}

/** Whether a run holds nothing but one. */
export const isWatermark = (run: LosslessNode) =>
  walk(run, 'shape').some(({ open }) => open.includes(`"${shapeId}`));

/** Puts words behind all pages in place of those that were there; without a text there are none any more. */
export const setWatermark =
  (text: string | undefined): WordCommand =>
  edit => {
    const parts = text === undefined ? headerParts(edit.document.model) : everyHeader(edit);
    for (const [number, part] of [...parts].entries()) {
      // The open header is written through the edit itself.
      const isOpen = part === edit.document.story.part;
      const root = isOpen ? edit.own(edit.document.bodyPath.slice(0, 1)) : first(edit.parts.write(part))!;
      for (const paragraph of walk(root, 'p'))
        for (const run of elements(paragraph, 'r')) if (isWatermark(run)) remove(paragraph, run);
      const holder = text === undefined ? undefined : first(root, 'p');
      if (holder)
        opened(holder).children.push(
          parseElement(withPrefix(watermarkXml(text!, number), prefixOfRoot(root))),
        );
    }
    return undefined;
  };

function headerParts({ sections = [] }: WordDocumentModel): ReadonlySet<string> {
  const stories = sections.flatMap(({ headers }) => Object.values(headers));
  return new Set(stories.flatMap(story => (story ? [story.part] : [])));
}

/** The headers of all pages; those that have none get an empty one. */
function everyHeader(edit: WordEdit): ReadonlySet<string> {
  const { model } = edit.document;
  const parts = new Set(headerParts(model));
  const made = new Set<StoryKind>();
  for (const [index, { headers, titlePage }] of (model.sections ?? []).entries()) {
    const kinds: readonly StoryKind[] = [
      'default',
      ...(titlePage ? (['first'] as const) : []),
      ...(model.differentOddEvenPages ? (['even'] as const) : []),
    ];
    // A section without a header of its own shows the one that was just made before it.
    for (const kind of kinds) {
      if (headers[kind] || made.has(kind)) continue;
      parts.add(newHeader(edit, index, 'header', kind));
      made.add(kind);
    }
  }
  return parts;
}
