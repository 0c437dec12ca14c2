// The arrow keys among the tiles of a gallery, and among the colors of a palette.
const steps: Readonly<Record<string, readonly [right: number, down: number]>> = {
  ArrowLeft: [-1, 0],
  ArrowRight: [1, 0],
  ArrowUp: [0, -1],
  ArrowDown: [0, 1],
};

/** Also what a palette says in words, such as Automatic. */
const stops = '.gallery-tile:enabled, .swatch, button.color-word, .color-word > input';

export function moveAmongTiles(
  event: Pick<KeyboardEvent, 'key' | 'preventDefault'> & {
    readonly currentTarget: EventTarget | null;
    readonly target: EventTarget | null;
  },
): void {
  const tiles = [...(event.currentTarget as HTMLElement).querySelectorAll<HTMLElement>(stops)];
  const at = tiles.indexOf(event.target as HTMLElement);
  if (at < 0 || !(event.key in steps || event.key === 'Home' || event.key === 'End')) return;
  event.preventDefault();
  nextTile(tiles, at, event.key)?.focus();
}

/**
 * Left and right go through all tiles in order, up and down to the nearest one of the next row. Nothing for other keys,
 * and where there is none.
 */
export function nextTile(tiles: readonly HTMLElement[], at: number, key: string): HTMLElement | undefined {
  if (key === 'Home') return tiles[0];
  if (key === 'End') return tiles.at(-1);
  const step = steps[key];
  if (!step) return undefined;
  const [right, down] = step;
  return right ? tiles[at + right] : nearestInNextRow(tiles, tiles[at]!, down);
}

function nearestInNextRow(
  tiles: readonly HTMLElement[],
  from: HTMLElement,
  down: number,
): HTMLElement | undefined {
  const rowsAway = (tile: HTMLElement) => (tile.offsetTop - from.offsetTop) * down;
  const aside = (tile: HTMLElement) => Math.abs(tile.offsetLeft - from.offsetLeft);
  return tiles
    .filter(tile => rowsAway(tile) > 0)
    .sort((a, b) => rowsAway(a) - rowsAway(b) || aside(a) - aside(b))[0];
}
