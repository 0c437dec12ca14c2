// How a slide comes on the screen, and when the next one follows.
import { tried, u8, u16, u32 } from '#legacy/shared/bytes.ts';
import { attributes } from '#legacy/shared/markup.ts';

const sides = ['l', 'u', 'r', 'd', 'lu', 'ru', 'ld', 'rd'];
const across = ['vert', 'horz'];
const along = ['horz', 'vert'];
const inOrOut = ['out', 'in'];

/** The element of an effect by its number, with the values that its direction stands for. */
const effects: Readonly<Record<number, readonly [element: string, directions?: readonly string[]]>> = {
  1: ['random'],
  2: ['blinds', across],
  3: ['checker', along],
  4: ['cover', sides],
  5: ['dissolve'],
  7: ['pull', sides],
  8: ['randomBar', along],
  9: ['strips', sides],
  10: ['wipe', sides],
  11: ['zoom', inOrOut],
  17: ['diamond'],
  18: ['plus'],
  19: ['wedge'],
  20: ['push', sides],
  21: ['comb', along],
  22: ['newsflash'],
  27: ['circle'],
};
const cut = 0;
const fadeThroughBlack = 6;
const split = 13;
const fade = 23;
const wheel = 26;

function effectXml(effect: number, direction: number): string {
  if (effect === cut) return direction === 1 ? '<p:cut thruBlk="1"/>' : '';
  if (effect === fadeThroughBlack) return '<p:fade thruBlk="1"/>';
  if (effect === fade) return '<p:fade/>';
  if (effect === wheel) return `<p:wheel spokes="${Math.max(1, direction)}"/>`;
  if (effect === split) {
    return `<p:split${attributes({ orient: along[direction >> 1], dir: inOrOut[direction & 1] })}/>`;
  }
  const [element, directions] = effects[effect] ?? [];
  return element ? `<p:${element}${attributes({ dir: directions?.[direction] })}/>` : '';
}

const flag = { byClick: 1, byTime: 0x400 } as const;

/** Nothing for a slide that comes at once and waits for a click. */
export function transitionXml(info: Uint8Array | undefined): string {
  const read = info && tried(() => ({ time: u32(info, 0), flags: u16(info, 10), speed: u8(info, 12) }));
  if (!read) return '';
  const effect = effectXml(u8(info, 9), u8(info, 8));
  const values = attributes({
    spd: effect ? ['slow', 'med'][read.speed] : undefined,
    advClick: read.flags & flag.byClick ? undefined : 0,
    advTm: read.flags & flag.byTime ? read.time : undefined,
  });
  return effect || values ? `<p:transition${values}>${effect}</p:transition>` : '';
}
