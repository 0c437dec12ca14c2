// Makes a movie of a presentation: its slides as a show has them, each for as long as it is shown.
import { kestro } from '#bridge/kestro.ts';
import { joinArrays } from '#core/bytes/join-arrays.ts';
import { encodeMovie } from '#pages/output/movie/encode-movie.ts';
import { tellSaved } from '#pages/output/tell-saved.ts';
import { withProgress } from '#pages/output/with-progress.ts';
import { commandTable } from '#pages/shared/commands/command-table.ts';
import { movieFrames } from '#pages/slides/show/movie/movie-frames.ts';
import { MovieSounds } from '#pages/slides/show/movie/movie-sounds.ts';
import { shownSlides } from '#pages/slides/show/show-order.ts';
import type { SlideTools } from '#pages/slides/slide-tools.ts';
import type { ExportAnswer } from '#shared/channels/export.ts';
import { IPC } from '#shared/channels.ts';
import { SAVE_CHUNK_BYTES } from '#shared/payload.ts';
import { tr } from '#types/tr.ts';

/**
 * One slide that is not hidden is enough to enable the command.
 */
export const movieCommands = commandTable(
  (view: SlideTools) => ({
    view,
    enabled: view.session.deck.state().slides.some(slide => !slide.hidden),
  }),
  [
    {
      id: 'file.saveMovie',
      label: tr('Save Slides as Movie…'),
      icon: 'Video',
      run: ({ view }) => tellSaved(view.host, saveMovie(view)),
    },
  ],
);

/**
 * The target is asked for before any encoding, so backing out there costs no work, and that answer
 * is handed on unchanged.
 */
async function saveMovie(view: SlideTools): Promise<ExportAnswer> {
  const { docId, name } = view.pictures.document();
  const target = await kestro().request(IPC.chooseMovie, { docId, suggestedName: name });
  if (!target.ok) return target;
  // Whatever the answer names besides mov is made as mp4.
  const format = target.format === 'mov' ? 'mov' : 'mp4';
  const slides = shownSlides(view.session.deck.state()).filter(slide => !slide.stub);
  // Bound because it is passed on as a bare function and would lose its view otherwise.
  const show = view.openDialog.bind(view);
  const sounds = new MovieSounds();
  const movie = await withProgress(show, tr('Making the movie…'), (tell, signal) =>
    encodeMovie(movieFrames(view.session, slides, sounds), sounds.cues, format, tell, signal).catch(error => {
      // After an abort the rejection is expected and becomes undefined; any other error goes on to
      // the caller.
      if (!signal.aborted) throw error;
      return undefined;
    }),
  );
  // No movie at this point means that the person stopped it, which is told as a cancelled save.
  if (!movie) return { ok: false, cancelled: true };
  return sendMovie(target.token, movie);
}

/** In messages of a bounded size, one after the other. */
async function sendMovie(token: string, movie: readonly Uint8Array[]): Promise<ExportAnswer> {
  const send = (pieces: readonly Uint8Array[], isLast: boolean) =>
    kestro().request(IPC.writeMovie, { token, piece: joinArrays(pieces), isLast });
  let waiting: Uint8Array[] = [];
  let length = 0;
  for (const piece of movie) {
    // Sends what waits before the limit would be passed. With a limit of 10, pieces of 4, 5 and 3
    // go as 9 and then 3. Pieces are not split, so a larger one waits until it can start a message
    // of its own.
    if (length + piece.length > SAVE_CHUNK_BYTES && length > 0) {
      const answer = await send(waiting, false);
      // A refused piece ends the transfer; the rest is not sent.
      if (!answer.ok) return answer;
      waiting = [];
      length = 0;
    }
    waiting.push(piece);
    length += piece.length;
  }
  // The remainder goes out even if it is empty, since only this message carries the mark of the
  // last one.
  return send(waiting, true);
}
