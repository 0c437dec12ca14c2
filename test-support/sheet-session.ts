// What the worker of a window's workbook holds, in the process of a test.
import { createCanvas } from '@napi-rs/canvas';
import { nodeMeasurer } from '#main/canvas/measurer.ts';
import { SheetPainter } from '#pages/sheet/worker/painting/sheet-painter.ts';
import { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';

type Writing = Partial<Pick<SheetSession['options'], 'locale' | 'formulaLanguage'>>;

export const openSession = (file: Uint8Array, writing: Writing = {}): SheetSession =>
  new SheetSession(parseXlsx(file), {
    measure: nodeMeasurer(),
    locale: 'en-US',
    ...writing,
    readOnly: false,
    decode: () => Promise.reject(new Error('No pictures here')),
    changed: () => {},
  });

export const painterOf = (session: SheetSession): SheetPainter =>
  new SheetPainter(session, (width, height) => createCanvas(width, height) as unknown as OffscreenCanvas);
