/*
 * Holds the translation tables against the texts used in the sources and against the real
 * application menu. A text that a table lacks stands in as it is, so a language without a table is
 * checked with its English labels. Tables are read from disk through `textsOf`, and the menu is
 * built once in each test, then looked at in every language.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { applicationMenu } from '#main/menu/application-menu.ts';
import { emptyMenuState } from '#main/menu/menu-state.ts';
import { interfaceLanguage, interfaceLanguages } from '#shared/language/interface-language.ts';
import { type MenuItem, menuLabel } from '#shared/menu.ts';
import { faultsIn } from './check.ts';
import { textsOf } from './tables.ts';
import { usedTexts } from './texts.ts';

const others = interfaceLanguages.slice(1);

test('a translated text is in one table, and gets the values of the original', () => {
  assert.deepEqual(others.flatMap(faultsIn), []);
});

test('each access key leads to one item of its menu', () => {
  // Answers every property with a function that does nothing, so the menu finds an action under
  // whatever name it asks for.
  const actions = new Proxy({}, { get: () => () => undefined });
  const bar = applicationMenu({ ...emptyMenuState, front: 'pptx' }, actions, 'linux');
  for (const language of interfaceLanguages) {
    const texts = textsOf(language);
    const check = (items: readonly MenuItem[], menu: string) => {
      const keys = items.flatMap(({ label }) => menuLabel(texts.get(label) ?? label).key ?? []);
      // A repeated key makes the list longer than its set: a, b, b against a, b fails. Items
      // without a key were dropped by `?? []`.
      assert.deepEqual([...keys].sort(), [...new Set(keys)].sort(), `${language}, ${menu}`);
      for (const { submenu, id } of items) if (submenu) check(submenu, id);
    };
    check(bar, 'menu bar');
  }
});

test('Alt leads to a menu or to a ribbon tab by a letter, never to either', () => {
  const bar = applicationMenu(emptyMenuState, new Proxy({}, { get: () => () => undefined }), 'linux');
  for (const language of interfaceLanguages) {
    const texts = textsOf(language);
    const menus = bar.map(({ label }) => menuLabel(texts.get(label) ?? label).key);
    const letters = [...usedTexts().keys()].filter(text => text.includes('¦letter of '));
    // Without this, a changed marker would leave no letters, and the loop below would pass without
    // checking anything.
    assert.ok(letters.length > 9);
    for (const text of letters)
      assert.ok(!menus.includes((texts.get(text) ?? text)[0]), `${language}: ${text}`);
  }
});

test('a language without a table gets English', () => {
  assert.deepEqual(['de-AT', 'DE_de', 'den', 'fr-FR', 'C'].map(interfaceLanguage), [
    'de',
    'de',
    'en',
    'en',
    'en',
  ]);
});
