// Captions of films, from files that a person chooses: WebVTT, or SubRip, which says the same in other marks.
import type { SlideEditor } from '#pages/slides/slide-editor.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import { UserFacingError } from '#types/errors.ts';
import { textLanguage, tr } from '#types/tr.ts';

/** The text of a WebVTT file; nothing for texts that hold no captions. */
function webVtt(text: string): string | undefined {
  // The patterns below count on this: a byte order mark would keep WEBVTT from being at the start,
  // and they know only \n as a line end.
  const plain = text.replace(/^\uFEFF/, '').replace(/\r\n?/g, '\n');
  if (/^WEBVTT(?:[ \t\n]|$)/.test(plain)) return plain;
  const time = /^(\d+:\d\d:\d\d),(\d{3}) --> (\d+:\d\d:\d\d),(\d{3})/gm;
  // `test` moves the `lastIndex` of a global pattern, but `replace` starts again from 0, so the
  // first time is changed too. "00:01:02,500 --> 00:01:04,000" becomes "00:01:02.500 -->
  // 00:01:04.000".
  return time.test(plain) ? `WEBVTT\n\n${plain.replace(time, '$1.$2 --> $3.$4')}` : undefined;
}

/** `Talk.de.vtt` is in German. */
const languageOf = (fileName: string) => /\.([a-z]{2}(?:-[A-Z]{2})?)\.\w+$/.exec(fileName)?.[1];

/**
 * The input is never put into the page; a click on it is enough to open the file dialog. If no
 * file is chosen, nothing is edited.
 */
export function addCaptions(view: SlideEditor, clip: SlideShape): void {
  const input = document.createElement('input');
  input.type = 'file';
  input.accept = '.vtt,.srt';
  input.onchange = () => {
    const [file] = input.files ?? [];
    if (file) view.do(insert(view, clip, file));
  };
  input.click();
}

async function insert(view: SlideEditor, clip: SlideShape, file: File): Promise<void> {
  const vtt = webVtt(await file.text());
  if (!vtt) throw new UserFacingError(tr('“{name}” holds no captions.', { name: file.name }));
  // A name without a language, such as `Talk.vtt`, falls back to that of the browser.
  const lang = languageOf(file.name) ?? navigator.language;
  const label = new Intl.DisplayNames(textLanguage(), { type: 'language' }).of(lang) ?? lang;
  const at = { slideIndex: view.current, shapeId: String(clip.id) };
  await view.edit([{ type: 'media.addCaptions', ...at, vtt, lang, label }]);
}

/**
 * Clips without captions are passed over, and the rest go in a single edit.
 */
export function removeCaptions(view: SlideEditor, clips: readonly SlideShape[]): Promise<void> {
  return view.edit(
    clips
      .filter(({ media }) => media?.captions)
      .map(({ id }) => ({ type: 'media.removeCaptions', slideIndex: view.current, shapeId: String(id) })),
  );
}
