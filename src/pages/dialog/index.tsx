// Draws the questions of the main process, which calls these functions and waits for the answer.
import type { ReactElement } from 'react';
import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import type { ChooserAnswer, ChooserState, MessageBox } from '#shared/dialogs.ts';
import { FileChooser } from './file-chooser.tsx';
import { Message } from './message.tsx';

const root = createRoot(document.body);
let questions = 0;
let behind: ReactElement | undefined;

/** Shows a question until it is answered. Each one starts afresh, without what was typed into the last. */
function ask<Answer>(draw: (answer: (answer: Answer) => void) => ReactElement): Promise<Answer> {
  const key = ++questions;
  return new Promise(answered => {
    flushSync(() => root.render(<div key={key}>{draw(answered)}</div>));
  });
}

const kestroDialog = {
  /** How high the window must be to show the whole question. */
  height(): number {
    const needed = document.querySelector('main')?.offsetHeight ?? 0;
    return Math.ceil(needed + outerHeight - innerHeight);
  },
  message(box: MessageBox): Promise<number> {
    document.title = box.message;
    return ask(answer => (
      <>
        {behind && <div inert>{behind}</div>}
        <div className={behind && 'overlay'}>
          <Message box={box} onAnswer={answer} />
        </div>
      </>
    ));
  },
  choose(state: ChooserState): Promise<ChooserAnswer> {
    document.title = state.title;
    behind = <FileChooser state={state} onAnswer={() => undefined} />;
    return ask(answer => <FileChooser state={state} onAnswer={answer} />);
  },
};

Object.assign(globalThis, { kestroDialog });
