/*
 * Runs batches of operations on a small deck of one slide and checks what the parser reads back,
 * so that writing and reading are tested together. Most cases go through `edited`, which builds a
 * fresh deck, runs the operations in order and gives the parsed slide, its effects as short
 * tuples, the parts and the slide's XML. Cases that need a prepared slide or two batches in a row
 * build their deck themselves. One made-up WAV serves as the clip throughout, even for films, and
 * its length of 500 ms is the number that the expected effects carry. The last two cases call
 * `clipExtension` and `clipBox` directly.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import { runBatch } from '#pptx/edit/batch/run-batch.ts';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import { getPartXml } from '#pptx/stored/package/part-map.ts';
import { slideFile, withPart } from '#test-support/office-file.ts';
import { clipExtension } from './clip-file.ts';
import { clipBox } from './insert-clip.ts';

/** Half a second of sound at 1,000 bytes each second. */
const sound = (() => {
  // A WAV header takes 44 bytes and the samples 500 more, all zero and so silent. At 1,000 bytes a
  // second they last 500 / 1000 = 0.5 seconds, the 500 in the expected effects.
  const bytes = Buffer.alloc(44 + 500);
  bytes.write('RIFF', 0);
  bytes.write('WAVEfmt ', 8);
  // The size of the `fmt ` chunk: 16 bytes from offset 20, which end at 36, where the `data` chunk
  // begins.
  bytes.writeUInt32LE(16, 16);
  // The bytes per second, by which the data's size is divided to get the length. Fields that are
  // left at zero, such as the channel count, play no part in these tests.
  bytes.writeUInt32LE(1000, 28);
  bytes.write('data', 36);
  // The size of the samples. It has to agree with the 500 bytes allocated above, and a change here
  // changes the expected durations.
  bytes.writeUInt32LE(500, 40);
  return bytes.toString('base64');
})();

const at = { slideIndex: 0 };
/**
 * The capitals in 'Song.WAV' are deliberate work for `clipExtension`, as the part is expected to
 * end in '.wav'. `more` is spread last and can therefore replace any of the defaults, the shape's
 * id included.
 */
const insert = (kind: 'audio' | 'video', more: object = {}): DeckOperation => ({
  type: 'media.insert',
  ...at,
  shapeId: '5',
  kind,
  clip: sound,
  fileName: 'Song.WAV',
  contentType: 'audio/wav',
  ...more,
});

/**
 * The slide is parsed anew from the written parts, so a test sees what a reader would see and not
 * what the operations held in memory. Each play is the tuple trigger, start, command and duration;
 * the trigger is undefined for an effect in the main sequence.
 */
function edited(...operations: readonly DeckOperation[]) {
  const builder = PptxBuilder.fromBuffer(slideFile(['']));
  runBatch(builder, operations);
  const slide = parsePptx(builder.parts).slides[0]!;
  const plays = (slide.animations ?? []).map(({ trigger, start, command, durationMs }) => [
    trigger,
    start,
    command,
    durationMs,
  ]);
  return { slide, plays, parts: builder.parts, text: getPartXml(builder.parts, '/ppt/slides/slide1.xml')! };
}

test('a clip stands on its slide with its file, and plays as it is told', () => {
  // The width of 0 is an edge case: `emuBox` raises it to 1 EMU. The expected shape below names
  // the left edge and the height but not the width.
  const { slide, plays } = edited(insert('audio', { box: { left: 10, top: 20, width: 0, height: 30 } }));
  const [shape] = slide.shapes;
  assert.partialDeepStrictEqual(shape, { id: 5, left: 10, height: 30, shapeType: 'MEDIA' });
  assert.deepEqual(shape?.media, { kind: 'audio', partPath: '/ppt/media/media1.wav' });
  // The trigger 5 is the clip's own shape, so the sound waits for a click on itself, the start
  // that an insert chooses by default.
  assert.deepEqual(plays, [[5, 'onClick', 'playFrom(0.0)', 500]]);
  // Nobody set the volume: 0.8 is the `vol="80000"` that a new player is given.
  assert.partialDeepStrictEqual(slide.clips?.[0], { shapeId: 5, volume: 0.8, loop: false });
});

test('a clip comes onto a slide whose animations can’t be changed, and leaves them alone', () => {
  // The timing lies inside a choice between alternatives rather than directly in the slide, which
  // is the case where the effects can't be changed. The insert has to swallow `UnclearTiming` for
  // this batch to succeed.
  const timing = `<mc:AlternateContent xmlns:mc="http://schemas.openxmlformats.org/markup-compatibility/2006"><mc:Choice Requires="p14" xmlns:p14="http://schemas.microsoft.com/office/powerpoint/2010/main"><p:timing><p:tnLst/></p:timing></mc:Choice></mc:AlternateContent>`;
  const file = withPart(slideFile(['']), 'ppt/slides/slide1.xml', text =>
    text.replace('</p:sld>', `${timing}</p:sld>`),
  );
  const builder = PptxBuilder.fromBuffer(file);
  runBatch(builder, [insert('video')]);
  assert.equal(parsePptx(builder.parts).slides[0]!.shapes[0]?.media?.kind, 'video');
  // The block must survive character by character, so a parse and rewrite that only kept its
  // meaning would fail here.
  assert.ok(getPartXml(builder.parts, '/ppt/slides/slide1.xml')!.includes(timing));
});

test('each way to start a clip replaces the one before', () => {
  // What a click on a film does, kept under each of the starts. The toggle is written with a
  // length of 1 ms, which is expected back as 0.
  const click = [5, 'onClick', 'togglePause', 0];
  const cases = [
    ['whenClickedOn', [click]],
    ['inClickSequence', [[undefined, 'onClick', 'playFrom(0.0)', 500], click]],
    ['automatically', [[undefined, 'afterPrevious', 'playFrom(0.0)', 500], click]],
  ] as const;
  // Takes all nine pairs, a start followed by itself included. An effect left over from the first
  // start, or a click effect added twice, would show up as an extra tuple.
  for (const [first] of cases) {
    for (const [start, expected] of cases) {
      const change = { type: 'media.playback', ...at, shapeId: '5', start } as const;
      assert.deepEqual(
        edited(insert('video', { start: first }), change).plays,
        expected,
        `${first} ${start}`,
      );
    }
  }
});

test('how a clip plays is written and read back; a sound in the background goes on over all slides', () => {
  const settings = { volume: 0.25, muted: true, loop: true, rewind: true, hideWhenStopped: true };
  const set = { type: 'media.playback', ...at, shapeId: '5', ...settings } as const;
  assert.partialDeepStrictEqual(edited(insert('video'), set).slide.clips?.[0], settings);
  const style = (name: string) => ({ type: 'media.playback', ...at, shapeId: '5', style: name }) as const;
  const background = edited(insert('audio'), style('playInBackground'));
  // The style alone brings the 999 slides, as the new player had no count of its own.
  assert.equal(background.slide.clips?.[0]?.playAcrossSlides, 999);
  // There is no tuple for a click: unlike a film, a sound that starts by itself has no effect on
  // its own shape.
  assert.deepEqual(background.plays, [[undefined, 'afterPrevious', 'playFrom(0.0)', 500]]);
  // Three changes in a row: the settings, the background style, then a plain one. The last resets
  // the loop and the slide count, but styles don't name the volume, so 0.25 outlives both.
  const plain = edited(insert('audio'), set, style('playInBackground'), style('none'));
  assert.partialDeepStrictEqual(plain.slide.clips?.[0], { playAcrossSlides: 1, loop: false, volume: 0.25 });
});

test('a clip that is deleted leaves nothing of itself, and one that is copied plays on its own', () => {
  const gone = edited(insert('video'), { type: 'shape.delete', ...at, shapeId: '5' });
  // The clip's player and effect were all that moved on this slide, so the timing element has to
  // go with them and not stay behind empty.
  assert.doesNotMatch(gone.text, /p:timing/);
  const copied = edited(insert('video'), { type: 'shape.clone', ...at, shapeId: '9', sourceShapeId: '5' });
  assert.deepEqual(
    copied.slide.clips?.map(({ shapeId }) => shapeId),
    [5, 9],
  );
  // The copy's effect has to wait for a click on shape 9. A copied effect that kept the old
  // trigger would give 5 twice.
  assert.deepEqual(
    copied.plays.map(([trigger]) => trigger),
    [5, 9],
  );
});

test('captions come and go with their files', () => {
  const add = (label: string) =>
    ({ type: 'media.addCaptions', ...at, shapeId: '5', vtt: 'WEBVTT', label, lang: 'en' }) as const;
  const builder = PptxBuilder.fromBuffer(slideFile(['']));
  runBatch(builder, [insert('video')]);
  // Taken after the insert and before the captions, to be compared as text with the slide once
  // they are gone.
  const before = getPartXml(builder.parts, '/ppt/slides/slide1.xml');
  runBatch(builder, [add('First'), add('Second')]);
  const captions = parsePptx(builder.parts).slides[0]?.shapes[0]?.media?.captions ?? [];
  assert.deepEqual(
    captions.map(({ label, partPath }) => [label, partPath]),
    [
      ['First', '/ppt/media/track1.vtt'],
      ['Second', '/ppt/media/track2.vtt'],
    ],
  );
  // The ids come from the parser, so this also checks that what the reader calls a track is what
  // the removal understands.
  const tracks = captions.map(({ id }) => id);
  runBatch(builder, [{ type: 'media.removeCaptions', ...at, shapeId: '5', tracks }]);
  // Equal text means that the removal also takes away whatever wrappers the captions needed.
  assert.equal(getPartXml(builder.parts, '/ppt/slides/slide1.xml'), before);
  // Looks through the names of all parts, since a slide without captions could still leave their
  // files in the package.
  assert.ok(![...builder.parts.keys()].some(name => name.endsWith('.vtt')));
});

test('a transition begins with a sound that was just chosen', () => {
  // The name has no extension, yet the sound is expected to be stored as a '.wav' part.
  const chosen = { type: 'new', name: 'Bell', loop: false, clip: sound } as const;
  const { slide } = edited({ type: 'slide.transition', ...at, sound: chosen });
  assert.partialDeepStrictEqual(slide.transition?.sound, { name: 'Bell', partPath: '/ppt/media/media1.wav' });
});

test('files are named by their own name, else by their type', () => {
  // A name's own extension wins, even without a type. Otherwise the part after the slash counts,
  // with parameters such as '; x=1' cut off; 'x-custom' isn't in the table and its hyphen keeps it
  // from serving as an extension, which leaves 'bin'.
  const cases = [
    ['talk.M4A', '', 'm4a'],
    ['clip', 'audio/mpeg', 'mp3'],
    ['clip', 'video/quicktime; x=1', 'mov'],
    ['clip', 'application/x-custom', 'bin'],
  ] as const;
  for (const [name, type, expected] of cases) assert.equal(clipExtension(name, type), expected);
});

test('clips without a place stand in the middle, no larger than the slide', () => {
  const slide = { width: 1280, height: 720 };
  // Both ratios are 2, but the scale stops at 1, so the clip keeps its size: x = (1280 - 640) / 2
  // = 320 and y = (720 - 360) / 2 = 180.
  assert.deepEqual(clipBox({ width: 640, height: 360 }, slide), { x: 320, y: 180, width: 640, height: 360 });
  // The width decides: 1280 / 2000 = 0.64 gives 1280 by 320, and y = (720 - 320) / 2 = 200.
  assert.deepEqual(clipBox({ width: 2000, height: 500 }, slide), { x: 0, y: 200, width: 1280, height: 320 });
});
