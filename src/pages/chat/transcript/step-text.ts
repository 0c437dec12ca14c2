// What the agent did in one step, as a line of words.
import type { ChatItem, ToolItem } from '#shared/chat/items.ts';
import { summarizedInput } from '#shared/chat/view-item.ts';
import { tr, withValues } from '#types/tr.ts';

/** While the step runs or when it failed, and when it is done. */
const texts: Readonly<Record<string, readonly [now: string, done: string]>> = {
  read_office_file: [tr('Reading {what}'), tr('Read {what}')],
  edit_word_document: [tr('Editing {what}'), tr('Edited {what}')],
  edit_excel_workbook: [tr('Editing {what}'), tr('Edited {what}')],
  edit_presentation: [tr('Editing {what}'), tr('Edited {what}')],
  preview_document: [tr('Looking at {what}'), tr('Looked at {what}')],
  search_sources: [tr('Searching the sources for {what}'), tr('Searched the sources for {what}')],
  user_view: [tr('Looking at what you see'), tr('Looked at what you see')],
  show_ui: [tr('Preparing a question'), tr('Asked a question')],
  save_link: [tr('Saving {what}'), tr('Saved {what}')],
  list_files: [tr('Looking through the folder'), tr('Looked through the folder')],
  read_file: [tr('Reading {what}'), tr('Read {what}')],
  write_file: [tr('Writing {what}'), tr('Wrote {what}')],
  write_text_file: [tr('Writing {what}'), tr('Wrote {what}')],
  edit_file: [tr('Editing {what}'), tr('Edited {what}')],
  edit_text_file: [tr('Editing {what}'), tr('Edited {what}')],
  search_files: [tr('Searching for {what}'), tr('Searched for {what}')],
  trash_file: [tr('Moving {what} to the Trash'), tr('Moved {what} to the Trash')],
  move_to_trash: [tr('Moving {what} to the Trash'), tr('Moved {what} to the Trash')],
  web_search: [tr('Searching the web for {what}'), tr('Searched the web for {what}')],
  web_fetch: [tr('Reading {what}'), tr('Read {what}')],
  run_script: [tr('Running a script'), tr('Ran a script')],
  run_command: [tr('Running a command'), tr('Ran a command')],
  load_skill: [tr('Reading the skill {what}'), tr('Read the skill {what}')],
  publish_artifact: [tr('Making the page {what}'), tr('Made the page {what}')],
  browser_snapshot: [tr('Reading a web page'), tr('Read a web page')],
  browser_screenshot: [tr('Taking a picture of a web page'), tr('Took a picture of a web page')],
  browser_click: [tr('Clicking in a web page'), tr('Clicked in a web page')],
  browser_type: [tr('Typing into a web page'), tr('Typed into a web page')],
  browser_select: [tr('Choosing in a web page'), tr('Chose in a web page')],
  browser_press_key: [tr('Pressing a key in a web page'), tr('Pressed a key in a web page')],
  browser_scroll: [tr('Scrolling a web page'), tr('Scrolled a web page')],
};

/**
 * The tool's name chooses the pair of sentences, the status one of the two, and the input fills
 * the gap: a running read_file with the path "/a/notes.txt" becomes "Reading notes.txt". A failed
 * step keeps the wording of a running one.
 */
export function stepText({ name, input, status }: ToolItem): string {
  // The known keys are taken out here, so that others holds only what has no place of its own; its
  // first value serves when none of the known ones is there.
  const { path, query, pattern, url, uri, urls, ...others } = summarizedInput(input);
  // Splits at both kinds of slash, so paths from Windows are shortened, too. An empty path counts
  // as none.
  const file = typeof path === 'string' && path ? path.split(/[\\/]/).at(-1)! : undefined;
  const address = url ?? uri ?? (Array.isArray(urls) ? urls.join(', ') : undefined);
  const what = String(file ?? query ?? pattern ?? address ?? Object.values(others)[0] ?? tr('the project'));
  // A tool without an entry is named itself, made readable below.
  const [now, done] = texts[name] ?? [tr('Using {tool}'), tr('Used {tool}')];
  // The order matters: the double underscore must become a colon before single ones become blanks.
  // "mcp__files__read_all" turns into "files__read_all", "files: read_all" and then "files: read
  // all".
  const tool = name
    .replace(/^mcp__/, '')
    .replace('__', ': ')
    .replaceAll('_', ' ');
  // What stands in the place of a name may hold one itself.
  return withValues(status === 'done' ? done : now, { what, tool });
}

/** "42 s", "3 min 5 s". */
export function durationText(ms: number): string {
  // Rounded before it is split, so 59,600 ms is "1 min 0 s" and never "60 s". A negative span, as
  // after the clock was set back, counts as zero.
  const seconds = Math.max(0, Math.round(ms / 1000));
  const minutes = Math.floor(seconds / 60);
  return minutes === 0
    ? tr('{seconds} s', { seconds })
    : tr('{minutes} min {seconds} s', { minutes, seconds: seconds % 60 });
}

/** Whether a step that failed succeeded later with the same file, so that nobody need help it on. */
export function wentOn(items: readonly ChatItem[], at: number): boolean {
  // An index outside the list, another kind of item or a step without a notice answers false.
  // Transcript treats true like a past step, which hides the notice's button.
  const failed = items[at];
  if (failed?.type !== 'tool' || !failed.notice) return false;
  const { path } = summarizedInput(failed.input);
  // The same tool must have finished with the same path. Where neither input has a path, the
  // tool's name decides alone.
  const isSame = (item: ChatItem) =>
    item.type === 'tool' &&
    item.status === 'done' &&
    item.name === failed.name &&
    summarizedInput(item.input).path === path;
  return items.slice(at + 1).some(isSame);
}
