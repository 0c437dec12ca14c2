/*
 * Drives the window in an installed Chromium and checks where keys end up: in the document when
 * they follow a click or come while it still opens, and in a field, a button or the chat when they
 * are meant for those. The tests share one page, opened once and slowed down, so the text and
 * focus that one leaves behind are where the next begins, and their order counts. Clicks and keys
 * often go through a debugging session in one burst, without waiting for the window. Some tests
 * also replace calls of the bridge inside the page, to hold a new document back or to decide what
 * a step back answers.
 */
import assert from 'node:assert/strict';
import { after, before, test } from 'node:test';
import type { CDPSession } from 'playwright-core';
import type { MenuItem } from '#shared/menu.ts';
import { type Asked, installedChromium, type OpenPage, openPage } from '#test-support/open-page.ts';

const menu: readonly MenuItem[] = [
  {
    id: 'view',
    kind: 'normal',
    label: '&View',
    submenu: [{ id: 'view.zoomIn', kind: 'normal', label: 'Zoom &In' }],
  },
];
/**
 * Without a browser the set-up ends early and each test is skipped instead of failing; `window`
 * then stays unset, which is why the clean-up asks for it with a question mark.
 */
const skip = !installedChromium();
let window: OpenPage;
let input: CDPSession;

before(async () => {
  if (skip) return;
  window = await openPage({ menu, files: { '/a/one.txt': '' }, session: ['/a/one.txt'] });
  const { page } = window;
  // The document from the session must have the keyboard before the first test clicks away from
  // it.
  await page.locator('.text-document:focus').waitFor();
  input = await page.context().newCDPSession(page);
  // The page runs four times slower, so it is still busy with a click when the letters behind it
  // arrive.
  await input.send('Emulation.setCPUThrottlingRate', { rate: 4 });
});
after(() => window?.close());

/**
 * A control character that may stand among the letters for `clickAndType`, which sends Ctrl+S in
 * its place.
 */
const save = '\x13';
/**
 * A raw press brings no text with it, and modifier 2 is Ctrl. The undo key further down is made
 * from this one.
 */
const saveKey = {
  type: 'rawKeyDown',
  key: 's',
  code: 'KeyS',
  windowsVirtualKeyCode: 83,
  modifiers: 2,
} as const;

/** Sends a click and the letters at once, as a person does to whom the window hasn't answered yet. */
async function clickAndType(selector: string, letters: string): Promise<void> {
  // Measured before anything is sent, since a question to the page between click and letters would
  // give it time to catch up. An element that isn't visible has no box, and the test fails here.
  const { x, y, width, height } = (await window.page.locator(selector).boundingBox())!;
  const at = { x: x + width / 2, y: y + height / 2, button: 'left', clickCount: 1 } as const;
  // All commands leave in this order before the first is answered. Awaiting them one by one would
  // hide the very loss of keys that is tested.
  await Promise.all([
    input.send('Input.dispatchMouseEvent', { type: 'mousePressed', ...at }),
    input.send('Input.dispatchMouseEvent', { type: 'mouseReleased', ...at }),
    ...[...letters].flatMap(text => {
      if (text === save) return [input.send('Input.dispatchKeyEvent', saveKey)];
      const key = text === '\r' ? 'Enter' : text;
      return [
        input.send('Input.dispatchKeyEvent', { type: 'keyDown', key, text }),
        input.send('Input.dispatchKeyEvent', { type: 'keyUp', key }),
      ];
    }),
  ]);
}

/**
 * The view's text ends with a line break of its own: what is saved as "hello" is read here as
 * "hello\n".
 */
const shown = () => window.page.locator('.document:not([hidden]) .text-document').textContent();

test('keys that follow a click go to the document, however slow the window is', { skip }, async () => {
  const { page } = window;
  await clickAndType('.ribbon [role=tab]', 'a');
  // This click takes back the "a" typed before it, so the text expected at the end starts with
  // "b". That also shows that the "a" had arrived in time to be undone.
  await clickAndType('.ribbon-button[aria-label^=Undo]', 'b');
  await clickAndType('.status-bar [type=range]', 'c');
  await clickAndType('.zoom-percent', 'd');
  await page.getByRole('menuitem', { name: 'View' }).click();
  await clickAndType('.fui-MenuPopover [role=menuitem]', 'e');
  await page.getByRole('menuitem', { name: 'View' }).click();
  // Escape must find the menu with the keyboard; the "f" after it then has to reach the document
  // without another click.
  await page.locator('[role=menu] :focus').waitFor();
  await page.keyboard.press('Escape');
  await page.keyboard.type('f');
  assert.equal(await shown(), 'bcdef\n');
});

test('after a click beside the document, keys that move the caret are for it, too', { skip }, async () => {
  const { page } = window;
  // The bar whose Close button is clicked below comes with this event.
  await window.send('doc:event', { event: 'damaged', docId: 'doc-one.txt' });
  const before = (await shown())!;
  const clicked = ['.status-bar [type=range]', '.document-bars button[aria-label=Close]'];
  for (const each of clicked) {
    // The caret starts at the end, so a lost Control+Home would leave the "<" there instead of in
    // front.
    await page.keyboard.press('Control+End');
    await page.locator(each).click();
    await page.keyboard.press('Control+Home');
    await page.keyboard.type('<');
  }
  assert.equal(await shown(), `<<${before}`);
  // Nothing has the keyboard, as when what had it is gone.
  await page.evaluate(() => (document.activeElement as HTMLElement).blur());
  await page.keyboard.press('Control+End');
  await page.keyboard.type('>');
  // The closing line break is cut off first, so that the last letter is the one just typed.
  assert.equal((await shown())!.trimEnd().at(-1), '>');
});

test('Ctrl+Z in a field leaves alone what was typed into another one', { skip }, async () => {
  const { page } = window;
  const typed = await page.evaluateHandle(() =>
    document.body.appendChild(document.createElement('textarea')),
  );
  await typed.focus();
  await page.keyboard.type('cell');
  const other = await page.evaluateHandle(() => document.body.appendChild(document.createElement('input')));
  await other.focus();
  await page.keyboard.type('x');
  // One press takes back the "x". The other two find nothing left in this field, where the browser
  // would go on with "cell" in the other one.
  for (let press = 0; press < 3; press++) await page.keyboard.press('Control+z');
  assert.deepEqual([await typed.inputValue(), await other.inputValue()], ['cell', '']);
  await typed.evaluate(field => field.remove());
  await other.evaluate(field => field.remove());
});

test('Space presses the button to which someone went by keys', { skip }, async () => {
  const { page } = window;
  const before = await shown();
  // Going by F6 marks the person as walking by keys. Without that, Space on the button would count
  // as a letter for the document.
  await page.keyboard.press('F6');
  await page.locator('.status-bar :focus').waitFor();
  await page.locator('.zoom-percent').focus();
  await page.keyboard.press('Space');
  await page.locator('.text-document:focus').waitFor();
  assert.equal(await shown(), before);
});

test('what is typed while a new document opens stands in it, and is saved', { skip }, async () => {
  const { page } = window;
  await page.getByRole('button', { name: 'New or open' }).click();
  // The letters, the Enter and Ctrl+S are sent together with the click that asks for the document,
  // so they have to be kept until it is there, and in order.
  await clickAndType('.fui-MenuPopover [role=menuitem]:has-text("Text File")', `Dear all,\rhello${save}`);
  await page.getByRole('tab', { name: 'Untitled.text', selected: true }).waitFor();
  await page.locator('.document:not([hidden]) .text-document:focus').waitFor();
  assert.equal(await shown(), 'Dear all,\nhello\n');
  // Answers undefined until a save was asked for, which keeps the wait below going.
  const isSaved = () =>
    (globalThis as unknown as { asked: Asked }).asked.find(([channel]) => channel === 'doc:save')?.[1].text;
  const saved = await page.waitForFunction(isSaved);
  assert.equal(await saved.jsonValue(), 'Dear all,\nhello');
});

/** The next new document comes only when `open` is called in the page. */
const openNext = (docId: string) =>
  window.page.evaluate(id => {
    const page = globalThis as unknown as { kestro: { request: Request }; open(): void };
    type Request = (channel: { name: string }, question: unknown) => Promise<{ document: { docId: string } }>;
    const { request } = page.kestro;
    page.kestro.request = async (channel, question) => {
      const answer = await request(channel, question);
      if (channel.name !== 'doc:new') return answer;
      // The usual call is put back at once, so only one new document is held; other channels pass
      // through meanwhile.
      page.kestro.request = request;
      // `open` in the page is now what settles this promise, and the answer stays back until a
      // test calls it.
      await new Promise<void>(open => Object.assign(page, { open }));
      return { document: { ...answer.document, docId: id } };
    };
  }, docId);

test('what an input method writes while a document opens stands in it, whole', { skip }, async () => {
  const { page } = window;
  await openNext('slow');
  const compose = (text: string) =>
    input.send('Input.imeSetComposition', { text, selectionStart: text.length, selectionEnd: text.length });
  await page.getByRole('button', { name: 'New or open' }).click();
  await page.getByRole('menuitem', { name: 'Text File' }).click();
  await page.locator('.early-text:focus').waitFor();
  await compose('にほん');
  // Ends the composition: the finished word takes the place of the three signs composed before.
  await input.send('Input.insertText', { text: '日本' });
  await page.keyboard.type('!');
  // In a workbook it leads to the next cell; no text behind it is lost.
  await page.keyboard.press('Tab');
  await page.keyboard.type('?');
  await compose('ご');
  await page.evaluate(() => (globalThis as unknown as { open(): void }).open());
  await page.locator('.document:not([hidden]) .text-document').waitFor();
  // This composition began in the early field before the document opened and ends after it, so
  // moving the keyboard too soon would cut it off.
  await input.send('Input.insertText', { text: '語' });
  await page.locator('.document:not([hidden]) .text-document:focus').waitFor();
  await page.waitForFunction(
    () => document.querySelector('.document:not([hidden]) .text-document')?.textContent === '日本!?語\n',
  );
});

test('who clicks into the chat while a document opens writes there, also once it is open', {
  skip,
}, async () => {
  const { page } = window;
  // The code knows the chat by its class alone, so a plain element with a text field is enough. It
  // is fixed above the page to be within reach of a real click.
  await page.evaluate(() => {
    const chat = document.createElement('aside');
    chat.className = 'chat-side';
    chat.style.cssText = 'position: fixed; right: 0; bottom: 40px; z-index: 1';
    chat.append(document.createElement('textarea'));
    document.body.append(chat);
  });
  const field = page.locator('.chat-side textarea');
  await openNext('beside');
  await page.getByRole('button', { name: 'New or open' }).click();
  await page.getByRole('menuitem', { name: 'Text File' }).click();
  await page.locator('.early-text:focus').waitFor();
  // Comes after the document began to open and before it is ready, the span in which being in the
  // chat decides who keeps the keyboard.
  await field.click();
  await page.evaluate(() => (globalThis as unknown as { open(): void }).open());
  await page.locator('.document:not([hidden]) .text-document').waitFor();
  await page.keyboard.type('hello');
  assert.equal(await field.inputValue(), 'hello');
});

test('steps back that are asked for at once begin where the last one ended, and so does what follows them', {
  skip,
}, async () => {
  const { page } = window;
  await page.evaluate(() => {
    interface Bridge {
      request(channel: { name: string }, question: { now?: { text: string } }): Promise<unknown>;
      copyOf(content: Content): Promise<{ docId: string; text: string }>;
      saveBytes(content: Content): Promise<unknown>;
    }
    type Content = { readonly docId: string; readonly bytes: Uint8Array };
    const { kestro } = globalThis as unknown as { kestro: Bridge };
    const { request } = kestro;
    const shownAs = (text: string) => ({
      ...{ docId: 'stepped', kind: 'text', name: 'Stepped', filePath: '/a/stepped.txt', revision: 0 },
      ...{ dirty: false, steps: { undo: 'Edits' }, bytes: new TextEncoder().encode(text) },
    });
    // What a step back leads to from each text. Two steps that both began at "third" would end at
    // "second"; only a second step that starts from the first one's result reaches "first".
    const before: Readonly<Record<string, string>> = { third: 'second', second: 'first' };
    const pressed = new Promise<void>(go => Object.assign(globalThis, { go }));
    const textOf = ({ bytes }: Content) => new TextDecoder().decode(bytes);
    kestro.copyOf = async content => ({ docId: content.docId, text: textOf(content) });
    kestro.saveBytes = async content => {
      Object.assign(globalThis, { savedText: textOf(content) });
      return { document: shownAs(textOf(content)) };
    };
    kestro.request = async (channel, question) => {
      if (channel.name === 'doc:new') return { document: shownAs('third') };
      if (channel.name !== 'doc:take-step') return request(channel, question);
      // Holds the first step until `go` is called, so that the other keys arrive while it is still
      // under way. Once settled, it holds no later step.
      await pressed;
      return shownAs(before[question.now!.text] ?? 'lost');
    };
  });
  await page.getByRole('button', { name: 'New or open' }).click();
  await page.getByRole('menuitem', { name: 'Text File' }).click();
  await page.getByRole('tab', { name: 'Stepped', selected: true }).waitFor();
  await page.locator('.document:not([hidden]) .text-document:focus').waitFor();
  const undoKey = { ...saveKey, key: 'z', code: 'KeyZ', windowsVirtualKeyCode: 90 };
  // Two steps back, a letter and a save, all sent before the first step has its answer.
  await Promise.all([
    input.send('Input.dispatchKeyEvent', undoKey),
    input.send('Input.dispatchKeyEvent', undoKey),
    input.send('Input.dispatchKeyEvent', { type: 'keyDown', key: '!', text: '!' }),
    input.send('Input.dispatchKeyEvent', saveKey),
  ]);
  await page.evaluate(() => (globalThis as unknown as { go(): void }).go());
  const saved = await page.waitForFunction(() => (globalThis as unknown as { savedText?: string }).savedText);
  // The "!" may stand on either side, as the caret's place after a step isn't what is tested.
  // "second!" would mean a step was lost, and a bare "first" that the letter was.
  assert.match(String(await saved.jsonValue()), /^(?:!first|first!)$/);
});
