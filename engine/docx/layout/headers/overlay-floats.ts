// Objects in headers and footers that the text of the pages keeps clear of, such as a letter's sender.
import { type Exclusion, exclusionOf, leavesRoom } from '#docx/layout/floats/exclusions.ts';
import { placedObjects } from '#docx/layout/floats/floating-items.ts';
import type { LaidPage, PlacedFrame } from '#docx/layout/page.ts';
import type { LayoutJob } from '#docx/layout/pages/layout-job.ts';
import { choosePart, type PageBox, type PageTurn } from '#docx/layout/pages/page-box.ts';

/**
 * Places the header and footer stacks of a page box as frames on the page, has the floating
 * objects in them positioned, and turns those into exclusions for the pages' text. A story takes
 * part only if its chosen part holds wrapped objects; with neither, the result is empty. Objects
 * without an exclusion drop out, as do exclusions that fail `leavesRoom` for the box.
 */
export function overlayExclusions(job: LayoutJob, turn: PageTurn, box: PageBox): Exclusion[] {
  const { page } = box;
  const { width, height } = page;
  const frames = (['header', 'footer'] as const).flatMap((story): PlacedFrame[] => {
    const part = choosePart(turn.section[`${story}s`], job.doc, turn)?.part;
    const stack = box[story];
    if (!stack || part === undefined || !job.objects.hasWrapped(part)) return [];
    // A footer is measured up from the page's end: 40 high and 30 from the edge of a page of 800,
    // it begins at 730.
    const y = story === 'header' ? page.header : height - page.footer - stack.height;
    return [{ kind: 'frame', story, x: page.left, y, width: width - page.left - page.right, ...stack }];
  });
  if (frames.length === 0) return [];
  const laid: LaidPage = { ...turn, width, height, items: frames };
  const context = { objects: job.objects, page, columns: 1, evenPage: turn.number % 2 === 0 };
  return placedObjects(laid, context)
    .flatMap(({ object, x, y }) => exclusionOf(object, x, y) ?? [])
    .filter(each => leavesRoom(each, box));
}
