// Small scripts that run beside a web page: they tell it as text and find its elements for the agent. They are kept as
// text and sent as they stand.

export interface SnapshotRecord {
  /**
   * Taken from document.title unmarked. A page can put "</page>" in its title, so the text has to
   * pass through asData or asLine before it stands among words that aren't the page's.
   */
  readonly title: string;
  readonly url: string;
  /** Nothing when the page doesn't scroll. */
  readonly scrolledPercent: number | null;
  /**
   * Leaves one pixel of play, as scroll positions may be fractions: of 2000 pixels in a view of
   * 800, scrolled by 1199.5, half a pixel is left, which counts as the end.
   */
  readonly belowFold: boolean;
  readonly outline: string;
  /**
   * Compares the length before the cut, so an outline of exactly the limit is not truncated.
   */
  readonly truncated: boolean;
}

/**
 * Holds either an error alone or all the other fields, which is why each one is optional. Look at
 * the error before using the point.
 */
export interface LocatedPoint {
  /**
   * Unknown: the last snapshot in this document gave no such number, or there was none. Stale: the
   * element was numbered but has left the document since. Hidden: it is still there but has no
   * width or no height.
   */
  readonly error?: 'unknown' | 'stale' | 'hidden';
  /**
   * The middle of the element in whole pixels, measured from the corner of the view after
   * scrolling, so it holds only until the page scrolls or moves again.
   */
  readonly x?: number;
  readonly y?: number;
  readonly rect?: { readonly x: number; readonly y: number; readonly width: number; readonly height: number };
  readonly name?: string;
  /**
   * Tag and id of a foreign element at that point, such as "div#banner"; null when the element
   * itself, something within it or something around it lies there.
   */
  readonly covered?: string | null;
  readonly effect?: PressEffect;
}

/**
 * What comes of pressing something: it only takes the keyboard, it shows something else, or the site may do anything, such
 * as send or delete. After something was typed, the second may send it, too.
 */
export type PressEffect = 'focus' | 'show' | 'act';

/**
 * Takes the first of these that isn't blank, so a label wins over the visible text and a field's
 * value comes last. Longer names keep 39 characters and an ellipsis, 40 in all. Backslashes are
 * doubled because the outer template takes one away before the page gets the script.
 */
const nameOf = `const nameOf = element => {
  const names = [element.getAttribute('aria-label'), element.innerText, element.placeholder, element.title, element.value];
  const name = names.map(each => String(each ?? '').replace(/\\s+/g, ' ').trim()).find(Boolean) ?? '';
  return name.length > 40 ? name.slice(0, 39) + '…' : name;
};`;

/**
 * Scripts put this between single quotes, so a selector with a single quote in it would end their
 * string early. Both the numbering in the snapshot and effectOf use it: what is missing here gets
 * no number and counts as 'act'.
 */
const useful =
  'a[href],button,input,select,textarea,summary,[role=button],[role=link],[role=checkbox],[role=tab],[role=menuitem],[contenteditable=true]';

/**
 * Judges the nearest usable element around what is hit, and takes whatever it doesn't recognize
 * for 'act'. Ticks are tested before fields, since a checkbox would match the field selector too.
 * A link only shows something when it leads to an http(s) address: "/next" on a web page does,
 * while "#", an empty href and "javascript:" run whatever the site attached.
 */
const effectOf = `const effectOf = hit => {
  const element = hit?.closest('${useful}');
  if (!element) return 'act';
  const role = element.getAttribute('role') ?? '';
  if (/^(?:checkbox|radio|tab)$/.test(role) || element.matches('summary, input[type=checkbox], input[type=radio]')) return 'show';
  if (element.matches('textarea, select, [contenteditable=true], input:not([type=submit], [type=image], [type=button], [type=reset])')) return 'focus';
  const leadsOn = element.tagName === 'A' && role !== 'button' && /^https?:/.test(element.href) && !/^#?$/.test(element.getAttribute('href'));
  return leadsOn ? 'show' : 'act';
};`;

/**
 * In characters. The cut comes after the walk, so elements beyond it have their numbers and can
 * still be found, though the outline doesn't show them.
 */
const mostOutline = 24_000;

/** Text in its order, and what can be used with a number by which later scripts find it. */
export const SNAPSHOT_SCRIPT = `(() => {
  ${nameOf}
  const refs = [];
  const lines = [];
  let line = '';
  const end = () => { if (line.trim()) lines.push(line.trim()); line = ''; };
  const isShown = element => {
    const { display, visibility } = getComputedStyle(element);
    return display !== 'none' && visibility !== 'hidden';
  };
  const stateOf = element => {
    if (element.type === 'checkbox' || element.type === 'radio') return element.checked ? ' (checked)' : '';
    if (element.tagName === 'SELECT') return ' = ' + [...element.options].map(o => (o.selected ? '*' : '') + o.text.trim()).slice(0, 30).join(' | ');
    if (element.type === 'password') return element.value ? ' (filled)' : '';
    return 'value' in element && element.tagName !== 'BUTTON' && element.value ? ' = "' + element.value.slice(0, 200) + '"' : '';
  };
  const walk = node => {
    if (node.nodeType === 3) { line += node.data.replace(/\\s+/g, ' '); return; }
    if (node.nodeType !== 1 || /^(?:SCRIPT|STYLE|NOSCRIPT|TEMPLATE)$/.test(node.tagName) || !isShown(node)) return;
    if (node.matches('${useful}')) {
      refs.push(node);
      const kind = node.getAttribute('role') ?? (node.tagName === 'A' ? 'link' : node.tagName === 'INPUT' ? node.type : node.tagName.toLowerCase());
      line += ' [e' + refs.length + ' ' + kind + ' "' + nameOf(node) + '"' + stateOf(node) + '] ';
      return;
    }
    if (node.tagName === 'IMG' && node.alt) line += ' (picture: ' + node.alt + ') ';
    const isBlock = !/^inline/.test(getComputedStyle(node).display) || node.tagName === 'BR';
    if (isBlock) end();
    if (/^H[1-6]$/.test(node.tagName)) line += '#'.repeat(Number(node.tagName[1])) + ' ';
    for (const child of (node.shadowRoot ?? node).childNodes) walk(child);
    if (isBlock) end();
  };
  walk(document.body ?? document.documentElement);
  end();
  globalThis.__kestroRefs = refs;
  const outline = lines.join('\\n');
  const { scrollHeight, clientHeight, scrollTop } = document.scrollingElement ?? document.documentElement;
  const room = scrollHeight - clientHeight;
  return {
    title: document.title,
    url: location.href,
    scrolledPercent: room > 1 ? Math.round((scrollTop / room) * 100) : null,
    belowFold: room - scrollTop > 1,
    outline: outline.slice(0, ${mostOutline}),
    truncated: outline.length > ${mostOutline},
  };
})()`;

/**
 * Numbers start at 1 and the list at 0, so 1 reads the first entry, and 0 or a number past the end
 * gives undefined. The list lives in the page's global object: a newly loaded document has none
 * until its next snapshot. Number() keeps anything but a number out of the script's text.
 */
const found = (ref: number) => `const element = (globalThis.__kestroRefs ?? [])[${Number(ref)} - 1];`;

/**
 * Scrolls first, and without animation, because the rectangle is relative to the view and would be
 * out of date after a later movement. With x 10 and width 45 the middle is 32.5 and becomes 33. An
 * icon inside a button doesn't cover it, but a banner over it does, and then the effect told is
 * the banner's.
 */
export const locateScript = (ref: number): string => `(() => {
  ${nameOf}
  ${effectOf}
  ${found(ref)}
  if (!element) return { error: 'unknown' };
  if (!element.isConnected) return { error: 'stale' };
  element.scrollIntoView({ behavior: 'instant', block: 'center', inline: 'center' });
  const { x, y, width, height } = element.getBoundingClientRect();
  if (width === 0 || height === 0) return { error: 'hidden' };
  const point = { x: Math.round(x + width / 2), y: Math.round(y + height / 2) };
  const top = document.elementFromPoint(point.x, point.y);
  const isCovered = top && top !== element && !element.contains(top) && !top.contains(element);
  const covered = isCovered ? top.tagName.toLowerCase() + (top.id ? '#' + top.id : '') : null;
  // A press goes to what lies on top.
  return { ...point, rect: { x, y, width, height }, name: nameOf(element), covered, effect: effectOf(isCovered ? top : element) };
})()`;

/** What has the keyboard, and what pressing it does. */
export const FOCUSED_SCRIPT = `(() => {
  ${nameOf}
  ${effectOf}
  const element = document.activeElement;
  const isNone = !element || element === document.body;
  return { name: isNone ? '' : nameOf(element), effect: isNone ? 'act' : effectOf(element) };
})()`;

/** With \`replace\` what is typed next takes the place of all that stands there. */
export const focusScript = (ref: number, replace: boolean): string => `(() => {
  ${found(ref)}
  if (!element?.isConnected) return { error: 'stale' };
  if (!element.contains(document.activeElement)) element.focus();
  if (${replace}) element.select ? element.select() : document.execCommand('selectAll');
  else if (typeof element.value === 'string') try { element.setSelectionRange(element.value.length, element.value.length); } catch {}
  return { focused: element.contains(document.activeElement) };
})()`;

/**
 * Compares without regard to case, and trims what is wanted and the options' texts, so " large "
 * finds "Large". A multiple select ends up with exactly the matches, a single one takes the first.
 * The events are sent by hand because setting a choice from a script fires none, and they bubble
 * for sites that listen further up. 'chosen' counts the matches, so 0 tells that nothing fitted.
 */
export const selectScript = (ref: number, values: readonly string[]): string => `(() => {
  ${found(ref)}
  if (!element?.isConnected) return { error: 'stale' };
  if (element.tagName !== 'SELECT') return { error: 'not a select' };
  const wanted = ${JSON.stringify(values)}.map(value => value.trim().toLowerCase());
  const matches = [...element.options].filter(option => wanted.includes(option.text.trim().toLowerCase()) || wanted.includes(option.value.toLowerCase()));
  if (element.multiple) for (const option of element.options) option.selected = matches.includes(option);
  else if (matches[0]) element.value = matches[0].value;
  for (const type of ['input', 'change']) element.dispatchEvent(new Event(type, { bubbles: true }));
  return { chosen: matches.length };
})()`;

/**
 * Counted in heights of the view: 0.5 in a view of 800 pixels moves 400 down, and a negative
 * number moves up. It moves the same element whose position the snapshot measures.
 */
export const scrollScript = (screens: number): string =>
  `(document.scrollingElement ?? document.documentElement).scrollBy(0, innerHeight * ${Number(screens)})`;
