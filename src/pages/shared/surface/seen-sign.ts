/** The sign on a button whose title says what it does: for the eyes alone, or readers would say both. */
export function seenSign(text: string): HTMLElement {
  const sign = document.createElement('span');
  sign.ariaHidden = 'true';
  sign.textContent = text;
  return sign;
}
