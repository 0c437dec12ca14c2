// The picture that stands in the text for an embedded file: a sheet of paper with the file's kind, and its name below.
import type { ObjectPicture } from '#docx/edit/objects/embedded/new-object.ts';

const [width, height] = [96, 58];
const font = (size: number, weight = '') => `${weight} ${size}px "Liberation Sans", Arial, sans-serif`.trim();

/** Dots for each point, so that it stays sharp on paper. */
const sharpness = 4;

/** In points, as it stands in the text. */
export async function fileIcon(name: string): Promise<ObjectPicture> {
  const canvas = new OffscreenCanvas(width * sharpness, height * sharpness);
  const context = canvas.getContext('2d')!;
  context.scale(sharpness, sharpness);
  context.textAlign = 'center';
  const [left, top, wide, high, fold] = [width / 2 - 13, 2, 26, 34, 7];
  const right = left + wide;
  context.beginPath();
  context.moveTo(left, top);
  context.lineTo(right - fold, top);
  context.lineTo(right, top + fold);
  context.lineTo(right, top + high);
  context.lineTo(left, top + high);
  context.closePath();
  context.moveTo(right - fold, top);
  context.lineTo(right - fold, top + fold);
  context.lineTo(right, top + fold);
  context.fillStyle = '#ffffff';
  context.fill();
  context.strokeStyle = '#5f6b7a';
  context.stroke();
  const kind = /\.([^.]{1,4})$/.exec(name)?.[1]?.toUpperCase() ?? '';
  context.fillStyle = '#2b5fb3';
  context.font = font(8, 'bold');
  context.fillText(kind, width / 2, top + 23);
  context.fillStyle = '#000000';
  context.font = font(9);
  context.fillText(shortened(context, name, width - 4), width / 2, height - 8);
  const picture = await canvas.convertToBlob({ type: 'image/png' });
  return { picture: new Uint8Array(await picture.arrayBuffer()), width, height };
}

/** The end of a name tells what it is, so letters go from its middle. */
function shortened(context: OffscreenCanvasRenderingContext2D, name: string, room: number): string {
  const letters = [...name];
  for (let kept = letters.length; kept > 8; kept--) {
    const text =
      kept === letters.length
        ? name
        : `${letters.slice(0, kept - 7).join('')}…${letters.slice(letters.length - 7).join('')}`;
    if (context.measureText(text).width <= room) return text;
  }
  return name;
}
