// Choices as tiles that open where a menu was, for commands that have a gallery in the ribbon.
import type { Choice } from '#pages/shared/commands/ribbon.ts';
import { moveAmongTiles } from '#pages/shared/pickers/tile-keys.ts';
import { placePanel, showPanel } from './popup-panel.ts';

/** Where somebody pressed last, such as on an entry of a menu. */
let pressed = { x: 0, y: 0 };
addEventListener('pointerdown', ({ clientX: x, clientY: y }) => (pressed = { x, y }), true);

/** `value` is what is chosen now. Colors come from `host`, the element over which it opens. */
export function openPopupGallery(
  host: HTMLElement,
  label: string,
  choices: readonly Choice[],
  value: string,
  take: (value: string) => void,
): void {
  const panel = document.createElement('div');
  panel.className = 'popup-gallery gallery-all';
  panel.role = 'listbox';
  panel.ariaLabel = label;
  panel.dataset.captions = 'true';
  panel.append(...choices.map(choice => tileOf(choice, choice.value === value)));
  const before = document.activeElement as HTMLElement | null;
  const close = showPanel(host, panel, () => before?.focus({ preventScroll: true }));
  panel.addEventListener('click', event => {
    const tile = (event.target as Element).closest('button');
    if (!tile) return;
    close();
    take(tile.value);
  });
  panel.addEventListener('keydown', event => {
    event.stopPropagation();
    if (event.key !== 'Escape' && event.key !== 'Tab') return moveAmongTiles(event);
    event.preventDefault();
    close();
  });
  placePanel(panel, pressed);
  const chosen = panel.querySelector<HTMLElement>('[aria-selected=true]') ?? panel.querySelector('button');
  chosen?.focus();
}

function tileOf({ value, label, picture }: Choice, isChosen: boolean): HTMLElement {
  const tile = document.createElement('button');
  tile.type = 'button';
  tile.role = 'option';
  tile.className = 'gallery-tile';
  tile.ariaSelected = String(isChosen);
  tile.value = value;
  tile.title = label;
  if (picture) tile.append(Object.assign(new Image(), { src: picture, alt: '', draggable: false }));
  const name = document.createElement('span');
  name.textContent = label;
  tile.append(name);
  return tile;
}
