// Fields in the ribbon and in panes take what was typed when they are left, such as an object's name.

/** Who saves or closes from within one means that, too. The keyboard comes back to its place there. */
export function takeFieldText(): void {
  const field = document.activeElement;
  if (!(field instanceof HTMLInputElement || field instanceof HTMLTextAreaElement)) return;
  if (!field.closest('.pane, .ribbon-field') || field.matches('.text-input')) return;
  const { selectionStart, selectionEnd } = field;
  field.blur();
  field.focus({ preventScroll: true });
  if (selectionStart !== null) field.setSelectionRange(selectionStart, selectionEnd);
}
