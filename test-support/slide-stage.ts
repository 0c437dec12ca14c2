// The pointer on the slide of a running application.
import type { Page } from 'playwright-core';

/** Points on a slide of 960 by 540. */
type SlidePoint = readonly [x: number, y: number];

/** Where a point of the slide lies in the window. */
export async function onSlide(page: Page, x: number, y: number): Promise<readonly [number, number]> {
  const box = (await page.locator('.slide-stage .surface').boundingBox())!;
  const width = Math.min(box.width - 48, ((box.height - 48) * 16) / 9);
  const scale = width / 960;
  return [
    box.x + (box.width - width) / 2 + x * scale,
    box.y + (box.height - (width * 9) / 16) / 2 + y * scale,
  ];
}

export async function pullOnSlide(page: Page, from: SlidePoint, to: SlidePoint): Promise<void> {
  const { mouse } = page;
  await mouse.move(...(await onSlide(page, ...from)));
  await mouse.down();
  await mouse.move(...(await onSlide(page, ...to)), { steps: 4 });
  await mouse.up();
}
