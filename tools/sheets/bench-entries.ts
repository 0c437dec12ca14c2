// How long an entry takes until the window shows it, beside the same entry in a plain sheet.
import { createCanvas } from '@napi-rs/canvas';
import { enter } from '#pages/sheet/worker/actions/typing/typing.ts';
import type { PaintContext } from '#painting/text/context-font.ts';
import { ruledSheetFile } from '#test-support/documents/large-files.ts';
import { openSession, painterOf } from '#test-support/sheet-session.ts';
import { report } from './measure.ts';

const [width, height] = [1600, 900];

/** The median time of an entry, with the painting of the window. */
async function entryTime(file: Uint8Array): Promise<number> {
  const session = openSession(file);
  session.size = { width, height, scale: 1 };
  const canvas = createCanvas(width, height);
  const painter = painterOf(session);
  const paint = () => {
    painter.paint(canvas.getContext('2d') as unknown as PaintContext);
    // Nothing is drawn before somebody looks.
    canvas.getContext('2d').getImageData(0, 0, 1, 1);
  };
  paint();
  const times: number[] = [];
  for (let at = 0; at < 31; at++) {
    session.selectCell(5 + (at % 10), 2);
    const start = performance.now();
    await enter(session, String(at * 37), 'stay');
    paint();
    times.push(performance.now() - start);
  }
  return times.sort((one, other) => one - other)[15];
}

export async function entries(): Promise<void> {
  const plainFile = ruledSheetFile(0);
  await entryTime(plainFile);
  const plain = await entryTime(plainFile);
  for (const rules of [5_000, 50_000]) {
    const ours = await entryTime(ruledSheetFile(rules));
    report(
      `an entry among ${rules.toLocaleString('en-US')} conditional formats`,
      ours,
      plain,
      'without them',
    );
  }
}
