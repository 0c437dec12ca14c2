// `node tools/word/compare-pages.ts [--full] FILES OR FOLDERS…`: lays out Word documents, and tells where their number of
// pages and the places where pages begin differ from what the files say. With `--full` also which pages those are.
import { globSync, readFileSync, statSync } from 'node:fs';
import { basename, join } from 'node:path';
import { readyHyphenation } from '#docx/layout/text/hyphenation.ts';
import { WordPages } from '#docx/layout/word-pages.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { nodeMeasurer } from '#main/canvas/measurer.ts';
import { comparePages } from './page-starts.ts';

const args = process.argv.slice(2);
const full = args.includes('--full');
/**
 * Folders are searched at any depth for the four Word extensions, while a file named directly is
 * taken whatever its extension. A place that doesn't exist ends the program here, before any
 * document is laid out.
 */
const files = args
  .filter(arg => !arg.startsWith('--'))
  .flatMap(place =>
    statSync(place).isDirectory() ? globSync(join(place, '**/*.{docx,docm,dotx,dotm}')).sort() : [place],
  );

/** No document of this length is worth waiting for. */
const mostPages = 5000;

/**
 * Stale documents are counted apart and are not part of "all"; "long" are those of "all" with more
 * than one stored page.
 */
const counted = { all: 0, equal: 0, long: 0, longEqual: 0, stale: 0 };
const starts = { all: 0, found: 0 };
/** The same in documents whose fonts are at hand. */
const sure = { all: 0, found: 0 };
for (const file of files) {
  try {
    const bytes = readFileSync(file);
    const doc = parseDocx(bytes);
    await readyHyphenation(doc);
    const pages = new WordPages(doc, nodeMeasurer(), { markup: { view: 'all' } });
    // The clock covers the layout alone, not reading, parsing or getting hyphenation ready.
    const since = performance.now();
    pages.layOut(() => pages.count >= mostPages);
    const ms = Math.round(performance.now() - since);
    const compared = comparePages(bytes, pages);
    const { storedPages, isStale, missingFonts } = compared;
    const found = compared.starts.filter(start => start.found).length;
    starts.all += compared.starts.length;
    starts.found += found;
    // Missing fonts change widths and so where lines and pages break; these sums leave such
    // documents out.
    if (missingFonts.length === 0) {
      sure.all += compared.starts.length;
      sure.found += found;
    }
    const isLong = storedPages !== undefined && storedPages > 1;
    const isEqual = storedPages === pages.count;
    // A stale page count says nothing about the layout, so it stays out of the comparison, though
    // the document's page starts were already added above.
    if (isStale) counted.stale++;
    else if (storedPages !== undefined) {
      counted.all++;
      counted.equal += Number(isEqual);
      counted.long += Number(isLong);
      counted.longEqual += Number(isLong && isEqual);
    }
    // Documents that agree are passed over in silence: 12 pages stored, 12 laid out and 11 of 11
    // starts found prints nothing without `--full`. No stored count is no disagreement, but a
    // stale one that differs still gets its line.
    if ((storedPages === undefined || isEqual) && found === compared.starts.length && !full) continue;
    const said = storedPages === undefined ? '' : ` (${storedPages} stored${isStale ? ', long ago' : ''})`;
    console.log(
      `${basename(file)}: ${pages.count} pages${said}, ${found} of ${compared.starts.length} starts, ${ms} ms${missingFonts.length > 0 ? `, without ${missingFonts.join(', ')}` : ''}`,
    );
    if (full) for (const start of compared.starts) console.log(`  ${start.found ? '✔' : '✖'} ${start.text}`);
  } catch (error) {
    // A document that can't be read or laid out gets its error printed and the next one follows.
    // It fails before the sums are touched, so it is missing from the totals.
    console.log(`✖ ${basename(file)}: ${error instanceof Error ? error.stack : error}`);
  }
}
console.log(
  `\n${counted.equal} of ${counted.all} documents have the stored number of pages, ${counted.longEqual} of the ${counted.long} with more than one. ${counted.stale} more were changed after their pages had been counted.`,
);
// The second pair is a part of the first; a clear gap between them points to missing fonts rather
// than to the layout.
console.log(
  `${starts.found} of ${starts.all} pages begin where the file says; ${sure.found} of ${sure.all} in documents whose fonts are at hand.`,
);
