// The thread in which the office tools read and edit: a large workbook stops no window, and Stop ends the work.
import { parentPort } from 'node:worker_threads';
import { registerNativeCodecs } from '#main/device/native-codecs.ts';
import { exitWhenRetired, isRetireRequest } from '#main/threads/retire.ts';
import { doJob } from './do-job.ts';
import type { OfficeJob, OfficeReply } from './office-jobs.ts';

const port = parentPort!;
registerNativeCodecs();
exitWhenRetired(port);

port.on('message', async (job: OfficeJob) => {
  if (isRetireRequest(job)) return;
  const reply: OfficeReply = await doJob(job).then(
    answer => ({ answer }),
    (error: unknown) => ({ error: error instanceof Error ? error.message : String(error) }),
  );
  port.postMessage(reply);
});
