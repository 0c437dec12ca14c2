// Starts programs for the main process, which would stand still while one is started.
import { execFile } from 'node:child_process';
import { parentPort } from 'node:worker_threads';
import type { ExecReply, ExecRequest } from './exec-off-main.ts';

parentPort!.on('message', ({ id, file, args, options }: ExecRequest) => {
  execFile(file, args, { ...options, encoding: 'utf8' }, (error, stdout) => {
    const reply: ExecReply = { id, stdout, ...(error && { error: error.message }) };
    parentPort!.postMessage(reply);
  });
});
