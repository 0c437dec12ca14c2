// Whoever chooses Open or Save As types the file's name at once, before there is a window for it.
import { asksForFile } from '#shared/dialogs.ts';

/** A person who waited this long looks at the document again. */
const longestMs = 5000;

/** While `ask` brings up the choice of a file, keys wait for that window; what runs beside the page keeps them. */
export async function withNameAhead<Answer>(ask: () => Promise<Answer>): Promise<Answer> {
  const page = document.documentElement;
  const end = () => page.removeAttribute(asksForFile);
  page.setAttribute(asksForFile, '');
  const tooLong = setTimeout(end, longestMs);
  try {
    return await ask();
  } finally {
    clearTimeout(tooLong);
    end();
  }
}
