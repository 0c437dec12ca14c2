// How alike two pictures are, from 0 to 1, by their structure rather than point by point.
import sharp from 'sharp';

const windowSize = 16;
const step = 4;
/** Keep quotients of nearly even areas steady. */
const [evenLight, evenDetail] = [6.5, 58.5];

async function grey(picture: Uint8Array, width: number, height: number): Promise<Uint8Array> {
  return sharp(picture)
    .flatten({ background: '#fff' })
    .resize(width, height, { fit: 'fill' })
    .greyscale()
    .blur(3)
    .raw()
    .toBuffer();
}

/**
 * The mean structural similarity of small windows, at the size of the second picture. Windows that are blank in both
 * don't count.
 */
export async function similarity(ours: Uint8Array, reference: Uint8Array): Promise<number> {
  const { width, height } = await sharp(reference).metadata();
  const [one, other] = await Promise.all([grey(ours, width, height), grey(reference, width, height)]);
  let sum = 0;
  let windows = 0;
  for (let y = 0; y + windowSize <= height; y += step) {
    for (let x = 0; x + windowSize <= width; x += step) {
      const alike = windowLikeness(one, other, y * width + x, width);
      if (alike === undefined) continue;
      sum += alike;
      windows++;
    }
  }
  return windows ? sum / windows : 1;
}

function windowLikeness(
  one: Uint8Array,
  other: Uint8Array,
  start: number,
  width: number,
): number | undefined {
  let [a, b, aa, bb, ab] = [0, 0, 0, 0, 0];
  for (let row = 0; row < windowSize; row++) {
    for (let at = start + row * width; at < start + row * width + windowSize; at++) {
      const [p, q] = [one[at]!, other[at]!];
      a += p;
      b += q;
      aa += p * p;
      bb += q * q;
      ab += p * q;
    }
  }
  const count = windowSize * windowSize;
  const [meanA, meanB] = [a / count, b / count];
  const [varianceA, varianceB] = [aa / count - meanA * meanA, bb / count - meanB * meanB];
  if (varianceA < 1 && varianceB < 1 && Math.abs(meanA - meanB) < 2) return undefined;
  const light = (2 * meanA * meanB + evenLight) / (meanA * meanA + meanB * meanB + evenLight);
  const detail = (2 * (ab / count - meanA * meanB) + evenDetail) / (varianceA + varianceB + evenDetail);
  return light * detail;
}
