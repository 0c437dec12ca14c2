// HTML of other programs on the clipboard, whose ways of writing it differ.

/** The page that a text describes: nothing of it runs. Lists are lists, and titles of tables stand before these. */
export function foreignPage(html: string): Document {
  const page = new DOMParser().parseFromString(html, 'text/html');
  // Browsers put it behind what was copied.
  page.querySelector('br.Apple-interchange-newline')?.remove();
  for (const table of page.querySelectorAll('table')) {
    if (!table.caption) continue;
    const title = page.createElement('p');
    title.append(...table.caption.childNodes);
    table.before(title);
    table.deleteCaption();
  }
  listWordItems(page.body);
  return page;
}

const place = /mso-list:\s*l(\d+)\s+level(\d)/;
const counted = /^\(?(?:\d+|[a-z]{1,5})[.):]/i;

/**
 * Word processors write the items of their lists as plain paragraphs, with the bullet or number as a text of its own before
 * them.
 */
function listWordItems(body: Element): void {
  const open: Element[] = [];
  let before: Element | undefined;
  for (const paragraph of [...body.querySelectorAll('p[style*="mso-list"]')]) {
    const [, , level] = place.exec(paragraph.getAttribute('style') ?? '') ?? [];
    if (!level) continue;
    const marker = paragraph.querySelector('[style*="mso-list:Ignore"], [style*="mso-list: Ignore"]');
    const sign = marker?.textContent?.trim() ?? '';
    const tag = counted.test(sign) ? 'ol' : 'ul';
    marker?.remove();
    const goesOn = before !== undefined && nextElement(before) === paragraph;
    if (!goesOn) open.length = 0;
    const depth = Number(level);
    open.length = Math.min(open.length, depth);
    if (open.length === depth && open.at(-1)!.localName !== tag) open.pop();
    while (open.length < depth) {
      const isOwn = open.length === depth - 1;
      const list = paragraph.ownerDocument.createElement(isOwn ? tag : 'ul');
      const first = Number.parseInt(sign, 10);
      if (isOwn && first > 1) list.setAttribute('start', String(first));
      if (isOwn && /^\(?[a-z]/i.test(sign)) list.setAttribute('type', /[a-z]/.test(sign) ? 'a' : 'A');
      const outer = open.at(-1);
      if (outer) outer.append(list);
      else paragraph.before(list);
      open.push(list);
    }
    const item = paragraph.ownerDocument.createElement('li');
    item.append(...paragraph.childNodes);
    open.at(-1)!.append(item);
    before = open[0];
    paragraph.remove();
  }
}

/** The element behind another one, where no text stands between them. */
function nextElement(element: Element): Element | undefined {
  let next = element.nextSibling;
  while (next && !(next instanceof Element) && (next instanceof Comment || !next.textContent?.trim()))
    next = next.nextSibling;
  return next instanceof Element ? next : undefined;
}
