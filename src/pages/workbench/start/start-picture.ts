// Hands the main process a picture of the Start screen, which the next start shows before this page's code is loaded.

import { kestro } from '#bridge/kestro.ts';
import { settings } from '#pages/shared/settings/settings.ts';
import type { Workbench } from '#pages/workbench/state/workbench.ts';
import type { StartPicture } from '#shared/channels/window.ts';
import { IPC } from '#shared/channels.ts';

const restMs = 500;

/** Keeps a new picture whenever the Start screen of a window without documents has changed and come to rest. */
export function keepStartPicture(workbench: Workbench): void {
  let waiting: ReturnType<typeof setTimeout> | undefined;
  const keep = () => {
    const picture = workbench.tabs.state().tabs.length === 0 && startPicture();
    if (picture) kestro().message(IPC.keepStartPicture, picture);
  };
  const keepSoon = () => {
    clearTimeout(waiting);
    waiting = setTimeout(() => requestIdleCallback(keep, { timeout: restMs }), restMs);
  };
  keepSoon();
  workbench.tabs.subscribe(keepSoon);
  settings.subscribe(keepSoon);
  kestro().on(IPC.recentChanged, keepSoon);
}

/** Nothing while something lies over the Start screen, or something is typed into it. */
function startPicture(): StartPicture | undefined {
  const window = document.querySelector('.workbench');
  const theme = window?.parentElement;
  const isAtRest = ![...document.querySelectorAll('input')].some(({ value }) => value !== '');
  if (!theme || !isAtRest || document.querySelector('[role=dialog], [role=alertdialog], [role=menu]')) return;
  const copy = theme.cloneNode(true) as HTMLElement;
  for (const element of [copy, ...copy.querySelectorAll('*')])
    for (const { name } of [...element.attributes]) if (unseen.test(name)) element.removeAttribute(name);
  return {
    markup: copy.outerHTML,
    styles: stylesOf(copy),
    systemDark: matchMedia('(prefers-color-scheme: dark)').matches,
  };
}

/** Names and notes for scripts, which a picture has no use for. */
const unseen =
  /^(?:id|for|name|xmlns|data-(?!choice|region)[\w-]+|aria-(?:controls|labelledby|describedby))$/;

/** The rules that scripts made for the classes in use; the window's style sheet comes with its page. */
function stylesOf(picture: HTMLElement): string {
  const used = new Set(
    [picture, ...picture.querySelectorAll('*')].flatMap(element => [...element.classList]),
  );
  const isUsed = ({ cssText }: CSSRule) => {
    const classes = cssText.split('{', 1)[0].match(/\.[\w-]+/g) ?? cssText.match(/\.[\w-]+(?=[^{}]*\{)/g);
    return classes?.some(name => used.has(name.slice(1)));
  };
  const made = [...document.styleSheets].filter(({ ownerNode }) => ownerNode instanceof HTMLStyleElement);
  return made
    .map(sheet => {
      const rules = [...sheet.cssRules].filter(isUsed).map(({ cssText }) => cssText);
      const { mediaText } = sheet.media;
      return mediaText && rules.length ? `@media ${mediaText} {${rules.join('\n')}}` : rules.join('\n');
    })
    .filter(Boolean)
    .join('\n');
}
