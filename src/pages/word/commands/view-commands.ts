// What else pages show: field codes, hidden text.
import { commandTable } from '#pages/shared/commands/command-table.ts';
import type { FieldShading, WordEditor } from '#pages/word/word-editor.ts';
import { tr } from '#types/tr.ts';

/**
 * The order here is the order both of shadingCommands and of the rows spread into viewCommands.
 */
const shadings: readonly (readonly [FieldShading, string])[] = [
  ['never', tr('Never')],
  ['selected', tr('When Selected')],
  ['always', tr('Always')],
];
/**
 * These ids are put together in the same way as those in viewCommands, for example
 * view.fieldShading.never. Change both or neither.
 */
export const shadingCommands = shadings.map(([which]) => `view.fieldShading.${which}`);

/** Zooms until the page fits, with some of the desk around it. */
function fitPage(view: WordEditor, whole: boolean): void {
  const { surface } = view.pages;
  const page = view.pages.seenPage(view.caretPage);
  const paper = view.pages.paperSize(page);
  const { width, height } = surface.visible();
  // The share is how much larger the page could be than it is now. Without `whole` the height
  // counts as infinite, so only the width decides.
  const share = Math.min(width / paper.width, whole ? height / paper.height : Number.POSITIVE_INFINITY);
  // The share multiplies the zoom that holds now. With 1000 pixels in sight, a page 800 wide and
  // zoom 1, it is 1.25, and 0.97 of that gives 1.2125. The result stays between 0.1 and 5.
  view.setZoom(Math.min(Math.max(surface.zoom * share * 0.97, 0.1), 5));
  // This comes after the zoom, as the place of the page's top depends on it. The page itself was
  // chosen before.
  if (whole) view.pages.showTop(page);
}

export const viewCommands = commandTable(
  (view: WordEditor) => ({ view, options: view.options }),
  [
    {
      id: 'view.pageWidth',
      label: tr('Page Width'),
      icon: 'AutoFitWidth',
      run: ({ view }) => fitPage(view, false),
    },
    {
      id: 'view.wholePage',
      label: tr('Whole Page'),
      icon: 'AutoFitHeight',
      run: ({ view }) => fitPage(view, true),
    },
    {
      id: 'view.marks',
      label: tr('Show Formatting Marks'),
      icon: 'TextParagraph',
      shortcut: 'Mod+Shift+8',
      now: ({ view }) => ({ checked: view.marksText }),
      run: ({ view }) => view.toggleMarks(),
    },
    {
      id: 'view.fieldCodes',
      label: tr('Field Codes'),
      icon: 'BracesVariable',
      shortcut: 'Alt+F9',
      // An option that isn't set counts as off, and the first run then turns it on.
      now: ({ options }) => ({ checked: options.fieldCodes === true }),
      run({ view, options }) {
        view.show({ fieldCodes: !options.fieldCodes });
        view.focus();
      },
    },
    ...shadings.map(([which, label]) => ({
      id: `view.fieldShading.${which}`,
      label,
      now: ({ view }: { readonly view: WordEditor }) => ({ checked: view.fieldShading === which }),
      run: ({ view }: { readonly view: WordEditor }) => view.shadeFields(which),
    })),
    {
      id: 'view.hiddenText',
      label: tr('Hidden Text'),
      icon: 'EyeTracking',
      now: ({ options }) => ({ checked: options.hiddenText !== undefined }),
      // Turning it off passes undefined, which is also what the check mark above takes for off.
      run: ({ view, options }) => view.show({ hiddenText: options.hiddenText ? undefined : 'shown' }),
    },
  ],
);
