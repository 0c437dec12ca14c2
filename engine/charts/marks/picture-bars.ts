// A bar whose picture fills it once, or as often as it fits.
import type { MarkLook } from '#charts/model/looks.ts';
import type { ChartSeries } from '#charts/model/series.ts';
import type { ChartBrush } from '#charts/paint/brush.ts';
import type { Box } from '#types/scene.ts';

export interface PicturedBar {
  readonly series: ChartSeries;
  readonly index: number;
  readonly look: MarkLook;
  readonly bar: Box;
  readonly upright: boolean;
  /** It rises from its base, or runs to the right. */
  readonly isUp: boolean;
}

/** More copies than this are no picture any more. */
const mostCopies = 500;

export function paintPictured(brush: ChartBrush, mark: PicturedBar): void {
  const { series, index, look, bar, upright, isUp } = mark;
  const form = series.points[index]?.pictures ?? series.pictures;
  const { fill, ...around } = look;
  const step =
    fill?.type === 'picture' && form && form.form !== 'stretch' ? copyLength(mark, brush, form.unit) : 0;
  const length = upright ? bar.height : bar.width;
  if (!(step > 0) || length / step > mostCopies) {
    brush.rect(bar, look);
    return;
  }
  brush.clipped(bar, () => {
    for (let done = 0; done < length; done += step) {
      const copy = upright
        ? { ...bar, y: isUp ? bar.y + bar.height - done - step : bar.y + done, height: step }
        : { ...bar, x: isUp ? bar.x + done : bar.x + bar.width - done - step, width: step };
      brush.rect(copy, { fill: { ...fill!, imageTileMode: 'stretch' } });
    }
  });
  brush.rect(bar, around);
}

/** As many units of value as one copy stands for, else as long as the picture's form asks. */
function copyLength({ series, index, bar, upright, look }: PicturedBar, brush: ChartBrush, unit = 1): number {
  const [length, breadth] = upright ? [bar.height, bar.width] : [bar.width, bar.height];
  const form = series.points[index]?.pictures ?? series.pictures;
  const value = Math.abs(series.values[index] ?? 0);
  if (form?.form === 'stackScale' && value > 0) return (length / value) * unit;
  const { width = 1, height = 1 } = (look.fill && brush.pictureSize(look.fill)) ?? {};
  return upright ? (breadth * height) / width : (breadth * width) / height;
}
