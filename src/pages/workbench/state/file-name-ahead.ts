// Whoever chooses Open or Save As types the file's name at once, before there is a window for it.
import { asksForFile } from '#shared/dialogs.ts';

/** A person who waited this long looks at the document again. */
const longestMs = 5000;

/**
 * From now on keys wait for the window in which a file is chosen; what runs beside the page keeps them. Answers the
 * call that ends this where no such window comes.
 */
export function expectFileName(): () => void {
  const page = document.documentElement;
  const end = () => {
    clearTimeout(tooLong);
    page.removeAttribute(asksForFile);
  };
  const tooLong = setTimeout(end, longestMs);
  page.setAttribute(asksForFile, '');
  return end;
}
