// The fonts of the canvas on which this process measures text.
import { GlobalFonts } from '@napi-rs/canvas';
import { fontsChanged, setStandIns } from '#painting/fonts/display-families.ts';
import { broughtFontFiles, broughtStandIns, type FontFaceFile } from './brought-fonts.ts';

let isReady = false;

/** Registers the brought families once; installed ones the canvas finds by itself. */
export function registerFonts(): void {
  if (isReady) return;
  isReady = true;
  registerFaces(broughtFontFiles());
  setStandIns(broughtStandIns());
}

/**
 * Adds faces, each under its family with its weight and style: without them the newest file of a family would
 * measure all of its faces. A damaged file is passed over; the answer holds the faces that were taken.
 */
export function registerFaces(faces: readonly FontFaceFile[]): readonly FontFaceFile[] {
  const taken = faces.filter(({ path, family, weight, italic }) =>
    GlobalFonts.registerFromPath(path, family, { weight, style: italic ? 'italic' : 'normal' }),
  );
  if (taken.length) fontsChanged();
  return taken;
}
