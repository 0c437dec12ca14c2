// What the worker of a window's workbook holds, in the process of a test.
import { createCanvas } from '@napi-rs/canvas';
import { nodeMeasurer } from '#main/canvas/measurer.ts';
import { SheetPainter } from '#pages/sheet/worker/painting/sheet-painter.ts';
import { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';

type Options = Partial<Pick<SheetSession['options'], 'locale' | 'formulaLanguage' | 'sliceMs'>>;

/** Each change is done once its call returns, however busy the machine is; `sliceMs` has long ones pause. */
export const openSession = (file: Uint8Array, options: Options = {}): SheetSession =>
  new SheetSession(parseXlsx(file), {
    measure: nodeMeasurer(),
    locale: 'en-US',
    sliceMs: Number.POSITIVE_INFINITY,
    ...options,
    readOnly: false,
    decode: () => Promise.reject(new Error('No pictures here')),
    changed: () => {},
  });

export const painterOf = (session: SheetSession): SheetPainter =>
  new SheetPainter(session, (width, height) => createCanvas(width, height) as unknown as OffscreenCanvas);
