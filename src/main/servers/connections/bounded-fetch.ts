// Requests to servers that nobody vouches for: an answer without an end must not fill the memory.
import type { FetchLike } from '@modelcontextprotocol/sdk/shared/transport.js';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';

const MAX_ANSWER_BYTES = 32 * 1024 ** 2;

/** An event stream may go on for hours: of it, each stretch without an end of line counts. */
export const boundedFetch =
  (most = MAX_ANSWER_BYTES, send: FetchLike = fetch): FetchLike =>
  async (url, init) => {
    const answer = await send(url, init);
    if (!answer.body) return answer;
    const isStream = /^text\/event-stream/i.test(answer.headers.get('content-type') ?? '');
    const body = answer.body.pipeThrough(bounded(most, isStream));
    const { status, statusText, headers } = answer;
    return Object.defineProperties(new Response(body, { status, statusText, headers }), {
      url: { value: answer.url },
      type: { value: answer.type },
      redirected: { value: answer.redirected },
    });
  };

const lineFeed = 10;

function bounded(most: number, isStream: boolean): TransformStream<Uint8Array, Uint8Array> {
  let length = 0;
  return new TransformStream({
    transform(piece, controller) {
      const lineEnd = isStream ? piece.lastIndexOf(lineFeed) : -1;
      length = lineEnd < 0 ? length + piece.length : piece.length - lineEnd - 1;
      if (length > most) controller.error(new UserFacingError(tr('The server’s answer was too large.')));
      else controller.enqueue(piece);
    },
  });
}
