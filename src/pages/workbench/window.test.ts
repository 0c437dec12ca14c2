/*
 * Drives the window's page in an installed Chromium, with a given menu, files and session in place
 * of the real ones. Events are sent to the page as if from the main process, and what the page
 * asked back is read from a log by channel. All tests share one page and build on what earlier
 * ones left: text typed near the start names the undo step in the menu later, and tabs stay open.
 * Their order therefore matters, and a test that changes the window for a while, such as by
 * folding the ribbon, puts it back.
 */
import assert from 'node:assert/strict';
import { after, before, test } from 'node:test';
import type { MenuItem } from '#shared/menu.ts';
import { eventually } from '#test-support/eventually.ts';
import { installedChromium, type OpenPage, openPage } from '#test-support/open-page.ts';

const item = (id: string, label: string): MenuItem => ({ id, kind: 'normal', label });
const menu: readonly MenuItem[] = [
  { ...item('file', '&File'), submenu: [item('file.open', '&Open…'), item('own', 'O&wn')] },
  { ...item('edit', '&Edit'), submenu: [item('edit.undo', '&Undo')] },
];
const files = { '/a/one.txt': 'one', '/a/two.txt': 'two words', '/locked/three.txt': 'three' };
/**
 * Without an installed Chromium every test is skipped and no page is opened, which is why closing
 * it allows for undefined.
 */
const skip = !installedChromium();
let window: OpenPage;

before(async () => {
  // The last path of the session is the tab in front, here one.txt.
  if (!skip)
    window = await openPage({ menu, files, session: ['/locked/three.txt', '/a/two.txt', '/a/one.txt'] });
});
after(() => window?.close());

/**
 * The log reaches back to the opening of the page, so questions of earlier tests are included.
 * Callers look at the end of the list, or count before they act, where a channel was used already.
 */
const askedFor = async (channel: string) =>
  (await window.asked()).filter(([name]) => name === channel).map(([, question]) => question);

test('the tabs of the last launch are back, and only the one in front is read', { skip }, async () => {
  const { page } = window;
  await page.getByRole('tab', { name: 'one.txt', selected: true }).waitFor();
  // The editor shows a line break after the text that isn't part of it: 'one' reads as 'one\n'
  // here, yet the save below sends 'one more' without one.
  await eventually(() => page.getByRole('textbox').textContent(), 'one\n');
  assert.deepEqual(
    (await askedFor('doc:open')).map(({ path }) => path),
    ['/a/one.txt'],
  );
});

test('typing marks the document, undo names its step, and a save takes the mark away and is told', {
  skip,
}, async () => {
  const { page } = window;
  const mark = page.getByRole('img', { name: 'Unsaved changes' });
  await page.keyboard.press('Control+End');
  await page.keyboard.type(' more');
  await mark.waitFor();
  await page.getByRole('button', { name: 'Undo Typing' }).waitFor();
  await page.keyboard.press('Control+s');
  await mark.waitFor({ state: 'detached' });
  await page.getByRole('status').getByText('Saved').waitFor({ state: 'attached' });
  assert.equal((await askedFor('doc:save')).at(-1)?.text, 'one more');
});

test('everything is reached by keyboard: regions, menus, letters', { skip }, async () => {
  const { page } = window;
  // Gives the label of the region around the focus, or 'top' where there is no region or it has no
  // label.
  const focused = () =>
    page.evaluate(() => document.activeElement?.closest('[data-region]')?.ariaLabel ?? 'top');
  const around: string[] = [];
  // The focus starts in the document, where the last test typed, so the fourth press must come
  // back to it.
  for (let step = 0; step < 4; step++) {
    await page.keyboard.press('F6');
    around.push(await focused());
  }
  assert.deepEqual(around, ['Status bar', 'top', 'Ribbon', 'one.txt']);

  await page.keyboard.press('Alt+f');
  await page.getByRole('menuitem', { name: 'Own' }).waitFor();
  // Edit's entry is called '&Undo' in the menu given above, but shows the step that can be undone,
  // left by the typing test. ArrowLeft then returns to the first entry of File, and ArrowDown goes
  // on to Own.
  await page.keyboard.press('ArrowRight');
  await page.getByRole('menuitem', { name: 'Undo Typing' }).waitFor();
  await page.keyboard.press('ArrowLeft');
  await page.keyboard.press('ArrowDown');
  await page.keyboard.press('Enter');
  assert.deepEqual(await askedFor('menu:clicked'), [{ id: 'own' }]);
  await page.locator('[data-document] :focus').waitFor({ state: 'attached' });

  // The letter after the ampersand in 'O&wn' chooses the entry without Enter. The count is 2
  // because the click above is still in the log.
  await page.keyboard.press('Alt+f');
  await page.keyboard.press('w');
  assert.equal((await askedFor('menu:clicked')).length, 2);
  await page.locator('[data-document] :focus').waitFor({ state: 'attached' });

  const letters = () => page.locator('.key-tip').allTextContents();
  await page.locator('.text-document').click({ modifiers: ['Alt'] });
  assert.deepEqual(await letters(), [], 'Alt was held for the pointer');
  await page.keyboard.press('Alt');
  const first = await letters();
  // Two controls with the same letters would make the set smaller than the list.
  assert.ok(first.includes('F') && new Set(first).size === first.length, first.join());
  assert.equal(await page.evaluate(() => document.activeElement?.role), 'tab');
  // T leads on to longer letters such as FD. Q fits none of them and must leave them shown, and a
  // single Escape then takes them all away.
  await page.keyboard.press('t');
  await page.locator('.key-tip', { hasText: 'FD' }).waitFor();
  await page.keyboard.press('q');
  assert.ok((await letters()).includes('FD'), 'letters that nothing has are swallowed');
  await page.keyboard.press('Escape');
  assert.deepEqual(await letters(), []);
  await page.locator('[data-document] :focus').waitFor({ state: 'attached' });
});

test('a folded ribbon opens with a tab, until something is chosen or done elsewhere', { skip }, async () => {
  const { page } = window;
  const groups = page.getByRole('tabpanel');
  const home = page.getByRole('tablist', { name: 'Ribbon tabs' }).getByRole('tab').first();
  await page.keyboard.press('Control+F1');
  assert.equal(await groups.count(), 0);
  // Each way to go on starts from a folded ribbon that the click on its tab has opened, and must
  // fold it again: a command chosen, Escape, an arrow key to another tab, a click in the text.
  for (const goOn of [
    () => groups.getByRole('button', { name: 'Select All' }).click(),
    () => page.keyboard.press('Escape'),
    () => page.keyboard.press('ArrowRight'),
    () => page.locator('.text-document').click(),
  ]) {
    await home.click();
    await groups.waitFor();
    await goOn();
    await groups.waitFor({ state: 'detached' });
  }
  // Unfolds the ribbon again for the tests that follow.
  await page.keyboard.press('Control+F1');
  await groups.waitFor();
});

test('every control has a name that a screen reader can say', { skip }, async () => {
  const { page } = window;
  // The pattern matches an empty name alone. Only what is shown at this moment is counted, so
  // entries of closed menus are not covered.
  for (const role of ['button', 'tab', 'menuitem', 'textbox', 'slider'] as const)
    assert.equal(await page.getByRole(role, { name: /^$/ }).count(), 0, role);
});

test('a conflict is shown over its document, and its answer goes to the main process', { skip }, async () => {
  const { page } = window;
  await window.send('doc:event', { event: 'conflict', docId: 'doc-one.txt' });
  await page.getByRole('button', { name: 'Take Theirs' }).click();
  assert.deepEqual(await askedFor('doc:resolve-conflict'), [{ docId: 'doc-one.txt', keep: 'theirs' }]);
});

test('whoever saves elsewhere gives up the save that waits for its drive', { skip }, async () => {
  const { page } = window;
  await window.send('doc:event', { event: 'save-waits', docId: 'doc-one.txt' });
  await page.getByText('Not saved yet.').waitFor();
  // The menu is open when F12 is pressed, so the key has to work from there and close it too.
  await page.getByRole('menuitem', { name: 'Edit', exact: true }).click();
  await page.getByRole('menu').waitFor();
  await page.keyboard.press('F12');
  await page.getByRole('menu').waitFor({ state: 'detached' });
  // Takes both doc:save and doc:give-up-save, in the order they were asked: the waiting save has
  // to be given up before the new one starts.
  const saves = async () => (await window.asked()).filter(([name]) => /^doc:(?:give-up-)?save$/.test(name));
  assert.deepEqual(
    (await saves()).slice(-2).map(([name, { saveAs }]) => [name, saveAs]),
    [
      ['doc:give-up-save', undefined],
      ['doc:save', true],
    ],
  );
  await window.send('doc:event', { event: 'save-goes-on', docId: 'doc-one.txt' });
  await page.getByText('Not saved yet.').waitFor({ state: 'detached' });
});

test('work that can’t be kept against a crash is told, until it can', { skip }, async () => {
  const { page } = window;
  // Replaces the page's own function, so that keeping either succeeds or fails as on a full disk.
  // The function runs in the browser and can't see this scope, hence the argument.
  const keep = (works: boolean) =>
    page.evaluate(isKept => {
      const { kestro } = globalThis as unknown as { kestro: { keepUnsaved(): Promise<boolean> } };
      kestro.keepUnsaved = () => (isKept ? Promise.resolve(true) : Promise.reject(new Error('ENOSPC')));
    }, works);
  await keep(false);
  await page.locator('.document:not([hidden]) [role=textbox]').focus();
  await page.keyboard.type('x');
  const bar = page.getByText('Your work isn’t kept against a crash.');
  await bar.waitFor();
  // The message of the error itself must not reach the user.
  assert.equal(await page.getByText('ENOSPC').count(), 0);
  await keep(true);
  // It tries again after twenty seconds.
  await bar.waitFor({ state: 'detached', timeout: 90_000 });
});

test('a question keeps the keyboard until it is answered', { skip }, async () => {
  const { page } = window;
  await window.send('doc:password-prompt', { requestId: '1', name: 'Secret.docx', incorrect: false });
  await page.getByRole('dialog', { name: 'Secret.docx is password-protected.' }).waitFor();
  // These keys move the focus, close a tab or open a menu elsewhere in the window. Here they must
  // do nothing, or the password would be typed in the wrong place and the tab counted below would
  // be gone.
  for (const key of ['F6', 'Control+w', 'Alt+f', 'Alt']) await page.keyboard.press(key);
  await page.keyboard.type('open sesame');
  await page.keyboard.press('Enter');
  await page.getByRole('dialog').waitFor({ state: 'detached' });
  assert.deepEqual(await askedFor('doc:password-reply'), [{ requestId: '1', password: 'open sesame' }]);
  assert.equal(await page.getByRole('tab', { name: 'one.txt' }).count(), 1);
});

test('the middle button pastes where it is pressed in a field, and nowhere else', { skip }, async () => {
  const { page } = window;
  // Not awaited yet: the listener has to be there before the first click. It hears one paste, so
  // if the status bar pasted, that earlier time would be the one reported and the comparison below
  // would fail.
  const pasted = page.evaluate(
    () =>
      new Promise(heard => addEventListener('paste', ({ timeStamp }) => heard(timeStamp), { once: true })),
  );
  const text = page.locator('.document:not([hidden]) [role=textbox]');
  await text.focus();
  await page.locator('.status-bar').click({ button: 'middle' });
  // Read from the page's clock, which the event's timeStamp uses as well.
  const before = await page.evaluate(() => performance.now());
  await text.click({ button: 'middle' });
  assert.ok(Number(await pasted) > before);
});

test('saving a document takes along what was done in tabs that belong to it', { skip }, async () => {
  const { page } = window;
  await page.getByRole('tab', { name: 'two.txt' }).click();
  await page.getByText('two words').waitFor();
  // Tells the window that two.txt now belongs to one.txt, so saving the latter has to save the
  // former first.
  const held = { docId: 'doc-two.txt', kind: 'text', name: 'two.txt', filePath: '/a/two.txt', revision: 0 };
  const document = { ...held, heldBy: { docId: 'doc-one.txt', object: 'words' } };
  await window.send('doc:event', { event: 'moved', document });
  await page.keyboard.type('more ');
  await page.getByRole('tab', { name: 'one.txt' }).click();
  // Saves of earlier tests are left out by counting them before the key is pressed.
  const before = (await askedFor('doc:save')).length;
  await page.keyboard.press('Control+s');
  const saved = async () => (await askedFor('doc:save')).slice(before).map(({ docId }) => docId);
  await eventually(async () => (await saved()).join(), 'doc-two.txt,doc-one.txt');
});

test('a text that can’t be changed takes letters once it is saved in another place', { skip }, async () => {
  const { page } = window;
  await page.getByRole('tab', { name: 'three.txt' }).click();
  const text = page.locator('.document:not([hidden]) .text-document');
  await text.getByText('three').waitFor();
  assert.equal(await text.getAttribute('contenteditable'), 'false');
  await page.keyboard.press('F12');
  // Waits until the text can be changed before clicking. The click leaves the caret wherever it
  // hits, so Control+Home is needed for the letters to come before 'three'.
  await page.locator('.document:not([hidden]) .text-document[contenteditable="plaintext-only"]').click();
  await page.keyboard.press('Control+Home');
  await page.keyboard.type('Two or ');
  await eventually(() => text.textContent(), 'Two or three\n');
});
