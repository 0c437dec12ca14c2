// What web pages say, marked as theirs wherever a model reads it.
import type { WebTabs } from './browser-tabs.ts';

/** Nothing in it ends the block that tells whose text it is. */
export const asData = (text: string): string => text.replace(/<(\/?\s*(?:page|browser-tabs))\b/gi, '‹$1');
export const asLine = (text: string): string => asData(text).replace(/\s+/g, ' ');

/** What goes with each message: the person may mean a page that is open. */
export function openTabsNote(tabs: WebTabs | undefined): string | undefined {
  const open = tabs?.list() ?? [];
  if (open.length === 0) return undefined;
  return [
    '<browser-tabs>',
    'Browser tabs open in this project (read one with browser_snapshot or browser_screenshot; the user may refer to them):',
    ...open.map(
      ({ browserId, page }) => `- ${browserId}: ${asLine(page.title) || '(untitled)'} — ${asLine(page.url)}`,
    ),
    '</browser-tabs>',
  ].join('\n');
}
