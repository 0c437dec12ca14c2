// What the agent did in one step, as a line of words.
import type { ToolItem } from '#shared/chat/items.ts';
import { summarizedInput } from '#shared/chat/view-item.ts';
import { tr } from '#types/tr.ts';

/** While the step runs or when it failed, and when it is done. */
const texts: Readonly<Record<string, readonly [now: string, done: string]>> = {
  read_office_file: ['Reading {what}', 'Read {what}'],
  edit_word_document: ['Editing {what}', 'Edited {what}'],
  edit_excel_workbook: ['Editing {what}', 'Edited {what}'],
  edit_presentation: ['Editing {what}', 'Edited {what}'],
  preview_document: ['Looking at {what}', 'Looked at {what}'],
  search_sources: ['Searching the sources for {what}', 'Searched the sources for {what}'],
  user_view: ['Looking at what you see', 'Looked at what you see'],
  show_ui: ['Preparing a question', 'Asked a question'],
  save_link: ['Saving {what}', 'Saved {what}'],
  list_files: ['Looking through the folder', 'Looked through the folder'],
  read_file: ['Reading {what}', 'Read {what}'],
  write_file: ['Writing {what}', 'Wrote {what}'],
  write_text_file: ['Writing {what}', 'Wrote {what}'],
  edit_file: ['Editing {what}', 'Edited {what}'],
  edit_text_file: ['Editing {what}', 'Edited {what}'],
  search_files: ['Searching for {what}', 'Searched for {what}'],
  trash_file: ['Moving {what} to the Trash', 'Moved {what} to the Trash'],
  move_to_trash: ['Moving {what} to the Trash', 'Moved {what} to the Trash'],
  web_search: ['Searching the web for {what}', 'Searched the web for {what}'],
  web_fetch: ['Reading {what}', 'Read {what}'],
  run_script: ['Running a script', 'Ran a script'],
};

export function stepText({ name, input, status }: ToolItem): string {
  const { path, query, pattern, url, ...others } = summarizedInput(input);
  const file = typeof path === 'string' && path ? path.split(/[\\/]/).at(-1)! : undefined;
  const what = String(file ?? query ?? pattern ?? url ?? Object.values(others)[0] ?? tr('the project'));
  const [now, done] = texts[name] ?? ['Using {tool}', 'Used {tool}'];
  const tool = name
    .replace(/^mcp__/, '')
    .replace('__', ': ')
    .replaceAll('_', ' ');
  return tr(status === 'done' ? done : now, { what, tool });
}

/** "42 s", "3 min 5 s". */
export function durationText(ms: number): string {
  const seconds = Math.max(0, Math.round(ms / 1000));
  const minutes = Math.floor(seconds / 60);
  return minutes === 0
    ? tr('{seconds} s', { seconds })
    : tr('{minutes} min {seconds} s', { minutes, seconds: seconds % 60 });
}
