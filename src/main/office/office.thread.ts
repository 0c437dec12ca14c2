// The thread in which the office tools read and edit: a large workbook stops no window, and Stop ends the work.
import { once } from 'node:events';
import { parentPort } from 'node:worker_threads';
import { registerNativeCodecs } from '#main/device/native-codecs.ts';
import { exitWhenRetired, isRetireRequest } from '#main/threads/retire.ts';
import { doJob } from './do-job.ts';
import { withItsFonts } from './job-fonts.ts';
import type { FontAnswer, FontQuestion, OfficeJob, OfficeReply } from './office-jobs.ts';

const port = parentPort!;
registerNativeCodecs();
exitWhenRetired(port);

async function findFonts(families: readonly string[]): Promise<FontAnswer['fonts']> {
  // Listening starts before the question goes out, so the answer can't be missed. It takes
  // whichever message comes next, which relies on no second job being sent meanwhile.
  const answered = once(port, 'message') as Promise<[FontAnswer]>;
  port.postMessage({ families } satisfies FontQuestion);
  return (await answered)[0].fonts;
}

port.on('message', async (job: OfficeJob | FontAnswer) => {
  // Font answers come through the same port and reach this listener too; findFonts has its own for
  // them.
  if (isRetireRequest(job) || 'fonts' in job) return;
  // A failed job becomes a reply with its message, and the thread stays ready for another.
  const reply: OfficeReply = await withItsFonts(() => doJob(job), findFonts).then(
    answer => ({ answer }),
    (error: unknown) => ({ error: error instanceof Error ? error.message : String(error) }),
  );
  port.postMessage(reply);
});
