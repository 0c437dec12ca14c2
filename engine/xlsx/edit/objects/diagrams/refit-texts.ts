// The texts of a workbook's diagrams in a theme with other letters.
import { attribute } from '#core/lossless/attributes.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { StagedParts } from '#core/package/staged-parts.ts';
import { diagramIn, refitTexts } from '#smartart/edit/stored-diagram.ts';
import { emuPerPoint } from '#types/units.ts';
import { changeParts } from '#xlsx/edit/markup/edit-markup.ts';
import { sizeOf } from '#xlsx/edit/objects/anchors/keep-places.ts';
import type { WorkbookStep } from '#xlsx/edit/workbook-step.ts';
import { type SheetGeometry, sheetGeometry, usualDigit } from '#xlsx/grid/geometry/sheet-geometry.ts';

/** To be called once the workbook has its new theme; the font is the one that its texts had before. */
export function refitDiagrams(step: WorkbookStep, fontBefore: string): void {
  const { package: source, sheets } = step.book;
  for (const sheet of sheets) {
    const part = source.has(sheet.part) ? source.related(sheet.part, 'drawing') : undefined;
    if (!part || !source.has(part)) continue;
    // Diagrams are recognised by the `relIds` element in their markup. This reading changes
    // nothing, so a sheet without diagrams is passed over before its geometry is worked out or any
    // part is staged.
    const anchors = elements(first(new StagedParts(source).read(part))!).filter(
      anchor => walk(anchor, 'relIds').length > 0,
    );
    if (anchors.length === 0) continue;
    const geometry = sheetGeometry(sheet, usualDigit);
    changeParts(step, parts => {
      for (const anchor of anchors) {
        const diagram = diagramIn(parts, part, anchor);
        const frame = frameOf(anchor, geometry);
        // Texts can't be fitted to a frame without extent, so such a diagram keeps the sizes it
        // has.
        if (diagram && frame.width > 0 && frame.height > 0) refitTexts(diagram, fontBefore, frame);
      }
    });
  }
}

/** In EMU. */
function frameOf(anchor: LosslessNode, geometry: SheetGeometry) {
  // Where `sizeOf` gives a size, it is in points and is converted. Otherwise the anchor's own
  // `ext` counts, which is in EMU already and must not be multiplied again. A missing element or
  // attribute gives 0, which makes the caller skip the diagram.
  const covered = sizeOf(anchor, geometry);
  if (covered) return { width: covered.width * emuPerPoint, height: covered.height * emuPerPoint };
  const stated = (side: string) => Number(attribute(first(anchor, 'ext'), side) ?? 0);
  return { width: stated('cx'), height: stated('cy') };
}
