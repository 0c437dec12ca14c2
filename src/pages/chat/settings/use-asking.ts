// Asks the main process for something, and knows while it takes and why it failed.
import { useCallback, useState } from 'react';
import { textForPerson } from '#shared/text-for-person.ts';
import { tr } from '#types/tr.ts';

export function useAsking() {
  const [problem, setProblem] = useState<string>();
  const [busy, setBusy] = useState(0);
  const ask = useCallback(async (work: Promise<unknown>): Promise<void> => {
    setProblem(undefined);
    setBusy(count => count + 1);
    try {
      await work;
    } catch (error) {
      setProblem(textForPerson(error, tr('That didn’t work. Try again.')));
    } finally {
      setBusy(count => count - 1);
    }
  }, []);
  return { ask, problem, isBusy: busy > 0 };
}
