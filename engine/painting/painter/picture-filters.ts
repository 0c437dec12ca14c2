// The adjustments that a document makes to a picture's colors, pixel by pixel.
import { channelsOf } from './colors.ts';

export interface PictureFilters {
  readonly grayscale?: boolean;
  /** From 0 to 1: lighter pixels become white, the others black. */
  readonly biLevelThreshold?: number;
  /** Becomes see-through wherever a pixel has about this color: the white of a photo has many shades. */
  readonly transparentColor?: string;
  /** Each from -1 to 1. */
  readonly luminance?: { readonly brightness: number; readonly contrast: number };
  /** What black and white become. */
  readonly duotone?: { readonly color1: string; readonly color2: string };
}

/** How far a channel may be from that of the color. */
const alike = 10;

const lightness = (red: number, green: number, blue: number) => 0.2126 * red + 0.7152 * green + 0.0722 * blue;

/** Changes RGBA pixels in place. But for the transparent color, how much shows through stays as it is. */
export function applyImageFilters(pixels: Uint8ClampedArray, filters: PictureFilters): void {
  const { grayscale, biLevelThreshold, luminance, duotone, transparentColor } = filters;
  const hidden = transparentColor === undefined ? undefined : channelsOf(transparentColor);
  const ends = duotone && [channelsOf(duotone.color1), channelsOf(duotone.color2)];
  const curve = luminance && luminanceCurve(luminance.brightness, luminance.contrast);
  for (let at = 0; at < pixels.length; at += 4) {
    let color: readonly number[] = [pixels[at]!, pixels[at + 1]!, pixels[at + 2]!];
    if (hidden?.slice(0, 3).every((value, index) => Math.abs(value - color[index]!) <= alike))
      pixels[at + 3] = 0;
    const light = lightness(color[0]!, color[1]!, color[2]!);
    if (grayscale) color = [light, light, light];
    if (biLevelThreshold !== undefined) {
      const side = light / 255 >= biLevelThreshold ? 255 : 0;
      color = [side, side, side];
    }
    if (ends?.[0] && ends[1]) {
      const share = light / 255;
      color = [0, 1, 2].map(index => ends[0]![index]! * (1 - share) + ends[1]![index]! * share);
    }
    if (curve) color = color.map(value => curve[Math.round(value)]!);
    pixels.set(color, at);
  }
}

/** One channel from 0 to 255 after brightness and contrast. */
function applyLuminanceChannel(value: number, brightness: number, contrast: number): number {
  const unit = value / 255;
  const slope = contrast >= 0 ? 1 / (1 - contrast) : 1 + contrast;
  const changed =
    contrast >= 1
      ? (unit < 0.5 ? 0 : 1) + brightness
      : (unit - 0.5) * slope + 0.5 + (brightness * (1 + slope)) / 2;
  return Math.round(Math.min(1, Math.max(0, changed)) * 255);
}

const luminanceCurve = (brightness: number, contrast: number) =>
  Uint8Array.from({ length: 256 }, (_, value) => applyLuminanceChannel(value, brightness, contrast));
