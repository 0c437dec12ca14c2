// Lists and hints hang below the cell or field that they belong to, and stay where they can be seen.

/**
 * Puts an element that shows its final content above its holder where the surface ends too soon below it, and has it
 * reach to the left where it ends too soon on the right. The classes `above` and `leftward` say how that looks.
 */
export function hangWithin(element: HTMLElement, surface: Element | null): void {
  element.classList.remove('above', 'leftward');
  const holder = element.offsetParent?.getBoundingClientRect();
  if (!holder || !surface) return;
  const own = element.getBoundingClientRect();
  const room = surface.getBoundingClientRect();
  const isLow = own.bottom > room.bottom && holder.top - room.top > room.bottom - holder.bottom;
  element.classList.toggle('above', isLow);
  element.classList.toggle('leftward', own.right > room.right && holder.right - own.width >= room.left);
}
