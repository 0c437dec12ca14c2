// The thread on which words are looked up: loading a dictionary takes a second, and long lists take their time.
import { parentPort } from 'node:worker_threads';
import { answerSpelling } from './answer-spelling.ts';
import type { SpellingReply, SpellingRequest } from './spelling-thread.ts';

const reply = (message: SpellingReply) => parentPort?.postMessage(message);

parentPort?.on('message', ({ id, question }: SpellingRequest) => {
  answerSpelling(question).then(
    results => reply({ id, results }),
    error => reply({ id, error: error instanceof Error ? error.message : String(error) }),
  );
});

reply({ ready: true });
