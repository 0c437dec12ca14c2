// Takes one document through the whole road in a process of its own, within bounds of time and memory.
import { fork } from 'node:child_process';
import { extname, join } from 'node:path';
import type { Step, SurveyRow } from './row.ts';

export interface SurveyBounds {
  readonly seconds: number;
  readonly heapMb: number;
}

/**
 * The row of a document; what its process had told when it was stopped or died stays in it. `program` is `one.ts`, or
 * its bundle.
 */
export function surveyFile(
  file: string,
  { seconds, heapMb }: SurveyBounds,
  program = join(import.meta.dirname, 'one.ts'),
): Promise<SurveyRow> {
  return new Promise(done => {
    const child = fork(program, [file], {
      execArgv: [`--max-old-space-size=${heapMb}`],
      stdio: ['ignore', 'ignore', 'pipe', 'ipc'],
    });
    let step: Step | 'end' = 'open';
    let row: SurveyRow = { file, kind: extname(file).slice(1), open: 'timeout', ms: {}, measures: {} };
    let errors = '';
    let late = false;
    child.stderr?.on('data', piece => {
      errors = (errors + piece).slice(-2000);
    });
    child.on('message', (told: { step: Step | 'end'; row: SurveyRow }) => {
      ({ step, row } = told);
    });
    const timer = setTimeout(() => {
      late = true;
      child.kill('SIGKILL');
    }, seconds * 1000);
    child.on('close', () => {
      clearTimeout(timer);
      if (step !== 'end') markStopped(row, step, late ? `over ${seconds} s` : undefined, errors);
      done(row);
    });
  });
}

function markStopped(row: SurveyRow, step: Step, late: string | undefined, errors: string) {
  const how = late ? 'timeout' : 'failed';
  if (step === 'open') row.open = how;
  if (step === 'show') row.show = how;
  if (step === 'save') row.saved = 'failed';
  if (step === 'edit') row.edited = 'failed';
  row.message = `${step}: ${late ?? errors.trim().split('\n').at(-1)}`;
}
