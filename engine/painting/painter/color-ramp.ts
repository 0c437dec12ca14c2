// The colors between a gradient's stops. A canvas mixes their numbers evenly, and so do documents where there are many
// stops; one change from end to end begins and ends gently, and is mixed as light is.
import { remembered } from '#core/lists/remembered.ts';
import type { GradientPaint } from '#types/scene.ts';
import { type Channels, channelsOf } from './colors.ts';

export type Stop = GradientPaint['stops'][number];

type Known = Stop & { readonly channels: Channels };

/** Between two stops, so many that a canvas shows the curve. */
const steps = 16;
const gamma = 2.2;

const clamp = (value: number) => Math.min(1, Math.max(0, value));

/** Nobody sees more colors side by side; only damaged documents have them. */
const mostStops = 256;

/** Stops in rising order, equal ones in the order given. */
function sorted(stops: readonly Stop[]): Stop[] {
  const inOrder = stops
    .map(stop => ({ ...stop, position: clamp(stop.position) }))
    .sort((one, other) => one.position - other.position);
  const each = Math.ceil(inOrder.length / mostStops);
  return inOrder.filter((_, at) => at % each === 0 || at === inOrder.length - 1);
}

/** Stops close enough for a canvas that mixes colors by their numbers. */
export const colorRamp = remembered((gradient: GradientPaint): readonly Stop[] =>
  rampOf(gradient, sorted(gradient.stops)),
);

function rampOf({ kind, path }: GradientPaint, stops: readonly Stop[]): readonly Stop[] {
  const known = stops.flatMap(stop => {
    const channels = channelsOf(stop.color);
    return channels ? [{ ...stop, channels }] : [];
  });
  const [first, last] = [known[0], known.at(-1)];
  if (!first || !last || known.length < stops.length || known.every(stop => isSameColor(stop, first)))
    return stops;
  const isWhole = known.length === 2 && first.position === 0 && last.position === 1;
  if (!isWhole && (kind !== 'path' || path === 'circle')) return stops;
  return [...known.slice(1).flatMap((stop, at) => between(known[at]!, stop)), last];
}

/** A color that only fades is mixed as it is. */
const isSameColor = ({ channels: [red, green, blue] }: Known, { channels }: Known): boolean =>
  red === channels[0] && green === channels[1] && blue === channels[2];

function between(from: Known, to: Known): Stop[] {
  if (from.position === to.position) return [from];
  return Array.from({ length: steps }, (_, step) => {
    const share = step / steps;
    const weight = (1 - Math.cos(Math.PI * share)) / 2;
    const [red, green, blue] = [0, 1, 2].map(channel => {
      const [one, other] = [from.channels[channel]! ** gamma, to.channels[channel]! ** gamma];
      return Math.round((one + (other - one) * weight) ** (1 / gamma));
    });
    const alpha = from.channels[3] + (to.channels[3] - from.channels[3]) * weight;
    return {
      position: from.position + (to.position - from.position) * share,
      color: `rgba(${red}, ${green}, ${blue}, ${Number(alpha.toFixed(4))})`,
    };
  });
}
