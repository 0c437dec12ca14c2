// Cameras store upright photos lying on their side, with a mark that tells how to turn them. This system's painters follow the
// mark. Other programs don't: their documents turn the frame in its place, and then the photo stays as it is stored.
import { jpegOrientation, jpegPixelSize } from './jpeg-header.ts';
import { pictureHead } from './named-pictures.ts';

const turns: Readonly<Record<number, number>> = { 3: 180, 6: 90, 8: 270 };

interface TurnedFrame {
  readonly width: number;
  readonly height: number;
  readonly rotation?: number | undefined;
  readonly flipH?: boolean | undefined;
  readonly flipV?: boolean | undefined;
}

const isTurnedBy = ({ rotation = 0, flipH, flipV }: TurnedFrame, turn: number): boolean =>
  !flipH && !flipV && Math.abs(((((rotation - turn) % 360) + 540) % 360) - 180) < 1;

/** Whether a frame stands as one that turns a photo. */
const mayTurn = (frame: TurnedFrame): boolean => [90, 180, 270].some(turn => isTurnedBy(frame, turn));

/**
 * The degrees by which a photo's mark asks to turn it, where its frame does so already; `frame` is that of the whole photo.
 * `head` gives the file's first bytes, and is asked for turned frames only.
 */
export function turnByFrame(frame: TurnedFrame, head: () => Uint8Array | undefined): number {
  if (!mayTurn(frame)) return 0;
  const bytes = head();
  const turn = bytes && turns[jpegOrientation(bytes)];
  if (!turn || !isTurnedBy(frame, turn)) return 0;
  const shown = jpegPixelSize(bytes);
  if (turn === 180 || !shown) return turn;
  // An upright photo may have been turned by hand: its frame has its proportions.
  const unlike = (proportions: number) => Math.abs(Math.log(frame.width / frame.height / proportions));
  return unlike(shown.height / shown.width) <= unlike(shown.width / shown.height) ? turn : 0;
}

const turnsOfPhotos = new Map<string, number>();
const mostKnown = 1000;

/** The same for a picture by its name or data URI. */
export function turnOfNamed(frame: TurnedFrame, dataUri: string): number {
  if (!mayTurn(frame)) return 0;
  const proportions = Math.round((frame.width / frame.height) * 100);
  const key = `${frame.rotation} ${proportions} ${dataUri.slice(0, 200)}`;
  let turn = turnsOfPhotos.get(key);
  if (turn === undefined) {
    turn = turnByFrame(frame, () => pictureHead(dataUri));
    if (turnsOfPhotos.size >= mostKnown) turnsOfPhotos.clear();
    turnsOfPhotos.set(key, turn);
  }
  return turn;
}
