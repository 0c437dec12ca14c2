/*
 * Drives answerOtherDecks through a shell in memory, the way a page would: choose, take slides,
 * read again, leave. The presentations are real files in a temporary folder, so writing one anew
 * between two questions is what the rereading notices. Slides are really taken out, while drawing,
 * unlocking and comparing are stubs. The steps build on each other, since deck numbers count on
 * from one choice to the next.
 */
import assert from 'node:assert/strict';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { Happened } from '#main/windows/happened.ts';
import { EditedDeck } from '#pptx/editor/edited-deck.ts';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import { otherDeckChannels } from '#shared/channels/documents/other-decks.ts';
import { memoryShell } from '#test-support/memory-shell.ts';
import { slideFile } from '#test-support/office-file.ts';
import { answerOtherDecks } from './answer-other-decks.ts';

const folder = mkdtempSync(join(tmpdir(), 'other-decks-'));
after(() => rmSync(folder, { recursive: true }));

test('a window takes slides of the presentation that was chosen there, for as long as it looks at it', async () => {
  const path = join(folder, 'Other.pptx');
  // A shape's name marks its slide, so that it can be recognized after the slides are taken out.
  const named = (name: string) =>
    `<p:sp><p:nvSpPr><p:cNvPr id="2" name="${name}"/><p:nvPr/></p:nvSpPr></p:sp>`;
  writeFileSync(path, slideFile([named('One'), named('Two'), named('Three')]));
  const { messages, dialogs, page, openPage } = memoryShell();
  answerOtherDecks({
    happened: new Happened(),
    messages,
    dialogs,
    unlock: async bytes => bytes,
    pictures: { slides: async () => ({ total: 3, pictures: [] }) },
    slidesOf: async (bytes, slides) => new EditedDeck(bytes).slidesOnly(0, slides),
    compare: async () => [],
  });
  const take = (slides: readonly number[], asked = page) =>
    asked.ask(otherDeckChannels.otherDeckSlides, { deck: 1, slides });
  // A dialog without a choice answers null and uses up no number, which is why the next choice is
  // deck 1.
  assert.equal(await page.ask(otherDeckChannels.chooseOtherDeck, undefined), null);
  await assert.rejects(take([1]), /Choose the presentation again/);
  dialogs.opened.push([path]);
  // The count is the total that the stub for pictures reports, not one taken from the file.
  assert.deepEqual(await page.ask(otherDeckChannels.chooseOtherDeck, undefined), {
    deck: 1,
    name: 'Other.pptx',
    count: 3,
  });
  // Slides are counted from zero, so 0 and 2 are the first and the third.
  const names = parsePptx(await take([0, 2])).slides.map(({ shapes }) => shapes[0]?.name);
  assert.deepEqual(names, ['One', 'Three']);
  // A number is good only in the window that chose it; elsewhere it fails just like an unknown
  // one.
  await assert.rejects(take([1], openPage(2)), /Choose the presentation again/);
  // Whoever compares again means the file as it is now.
  const again = (deck: number) => page.ask(otherDeckChannels.rereadOtherDeck, { deck });
  assert.equal((await again(1))?.deck, 1);
  writeFileSync(path, slideFile([named('New')]));
  const renewed = await again(1);
  // Changed bytes are kept under a new number, and deck 1 stays until it is left below.
  assert.equal(renewed?.deck, 2);
  const [slide] = parsePptx(
    await page.ask(otherDeckChannels.otherDeckSlides, { deck: 2, slides: [0] }),
  ).slides;
  assert.equal(slide?.shapes[0]?.name, 'New');
  page.tell(otherDeckChannels.leaveOtherDeck, { deck: 1 });
  await assert.rejects(take([1]), /Choose the presentation again/);
});
