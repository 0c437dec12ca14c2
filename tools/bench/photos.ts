// How soon the first page of a document with many photos is there, beside copying the file's bytes once.
import { OfficePackage } from '#core/package/office-package.ts';
import { WordPages } from '#docx/layout/word-pages.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { nodeMeasurer } from '#main/canvas/measurer.ts';
import { heavyPackage } from '#test-support/large-files.ts';

const ROUNDS = 7;
/** So many times the copying are asked for. */
const most = 3;

function medianMs(work: () => unknown): number {
  const times = Array.from({ length: ROUNDS }, () => {
    const since = performance.now();
    work();
    return performance.now() - since;
  });
  return times.sort((one, other) => one - other)[ROUNDS >> 1]!;
}

/** Tells both, and whether the page comes as soon as asked. */
export function comparePhotos(megabytes = 200): boolean {
  const file = heavyPackage(megabytes, true);
  const copied = medianMs(() => file.slice());
  const shown = medianMs(() => {
    // As in the window, which reads the bytes that came.
    const pages = new WordPages(
      parseDocx(new OfficePackage(file, undefined, { keepBytes: true })),
      nodeMeasurer(),
    );
    pages.layOut(() => true);
    pages.shownScene(0);
  });
  const ratio = shown / copied;
  console.log(
    `the first page of ${megabytes} MB of photos: ${shown.toFixed(0)} ms; copying the file: ${copied.toFixed(0)} ms, ${ratio.toFixed(2)} times (asked: ${most})`,
  );
  return ratio <= most;
}
