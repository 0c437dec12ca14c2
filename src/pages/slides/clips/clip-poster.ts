// What is seen of a clip while it doesn't play: the first picture of a film, or a loudspeaker.
import type { ClipKind } from './clip-files.ts';

export interface Poster {
  readonly base64: string;
  /** In pixels. */
  readonly width: number;
  readonly height: number;
}

const waitMs = 8000;

/** Films that the browser can't decode get a plain picture: other programs may play them. */
export async function posterOf(address: string, kind: ClipKind): Promise<Poster> {
  if (kind === 'audio') return drawn(64, 64, drawSpeaker);
  return (await firstPicture(address)) ?? drawn(640, 360, drawFilm);
}

async function firstPicture(address: string): Promise<Poster | undefined> {
  const film = document.createElement('video');
  film.crossOrigin = 'use-credentials';
  film.muted = true;
  film.preload = 'auto';
  const loaded = new Promise<boolean>(done => {
    film.onloadeddata = () => done(true);
    film.onerror = () => done(false);
    setTimeout(() => done(false), waitMs);
  });
  film.src = address;
  try {
    const { videoWidth: width, videoHeight: height } = (await loaded)
      ? film
      : { videoWidth: 0, videoHeight: 0 };
    return width && height
      ? drawn(width, height, context => context.drawImage(film, 0, 0), 'image/jpeg')
      : undefined;
  } finally {
    film.removeAttribute('src');
    film.load();
  }
}

function drawn(
  width: number,
  height: number,
  draw: (context: CanvasRenderingContext2D) => void,
  type = 'image/png',
): Poster {
  const canvas = document.createElement('canvas');
  // Drawings are sharp on any screen; films are as large as they are.
  const scale = type === 'image/png' ? 4 : 1;
  Object.assign(canvas, { width: width * scale, height: height * scale });
  const context = canvas.getContext('2d')!;
  context.scale(scale, scale);
  draw(context);
  const uri = canvas.toDataURL(type, 0.85);
  return { base64: uri.slice(uri.indexOf(',') + 1), width, height };
}

function drawSpeaker(context: CanvasRenderingContext2D): void {
  context.fillStyle = context.strokeStyle = '#5f6368';
  context.fill(new Path2D('M8 24 h12 l14 -13 v42 l-14 -13 h-12 z'));
  context.lineWidth = 4;
  context.lineCap = 'round';
  context.stroke(new Path2D('M41 24 a11 11 0 0 1 0 16 M47 17 a21 21 0 0 1 0 30'));
}

function drawFilm(context: CanvasRenderingContext2D): void {
  context.fillStyle = '#202124';
  context.fillRect(0, 0, 640, 360);
  context.fillStyle = '#9aa0a6';
  context.fill(new Path2D('M290 140 l70 40 l-70 40 z'));
}
