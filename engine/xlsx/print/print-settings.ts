// What somebody chooses for one print: it holds for that print alone, and the workbook stays as it is.
import type { Range } from '#xlsx/model/address.ts';
import type { PageSetup } from './page-setup.ts';
import { paperSizes } from './paper-sizes.ts';

export interface PrintSettings {
  readonly what: 'activeSheets' | 'entireWorkbook' | 'selection';
  /** What isn't chosen is as each sheet says. */
  readonly paperSize?: number;
  readonly landscape?: boolean;
  /** In inches. */
  readonly margins?: Readonly<Record<'top' | 'bottom' | 'left' | 'right' | 'header' | 'footer', number>>;
  /** Pages across and down, 0 for as many as it takes; null prints at full size. */
  readonly fit?: { readonly width: number; readonly height: number } | null;
}

const inch = 72;

/** The sheet's own setup with what was chosen; `selection` is printed in the place of its areas. */
export function printedSetup(
  setup: PageSetup,
  { paperSize = setup.paperSize, landscape = setup.landscape, margins, fit }: PrintSettings,
  selection?: readonly Range[],
): PageSetup {
  const { fit: own, ...kept } = setup;
  const chosenFit = fit === undefined ? own : fit;
  const isPlain = paperSize === setup.paperSize && landscape === setup.landscape;
  const [width, height] = paperSizes[paperSize] ?? [setup.paper.width, setup.paper.height];
  return {
    ...kept,
    paperSize,
    landscape,
    ...(!isPlain && { paper: landscape ? { width: height, height: width } : { width, height } }),
    ...(margins && {
      margins: {
        top: margins.top * inch,
        bottom: margins.bottom * inch,
        left: margins.left * inch,
        right: margins.right * inch,
        header: margins.header * inch,
        footer: margins.footer * inch,
      },
    }),
    ...(chosenFit && { fit: chosenFit }),
    ...(fit === null && { scale: 100 }),
    ...(selection && { printArea: selection }),
  };
}
