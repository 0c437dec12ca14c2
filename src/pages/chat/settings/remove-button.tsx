// A button that removes something, pressed twice: the second time it says what it will do.
import { Button } from '@fluentui/react-components';
import { useState } from 'react';
import { tr } from '#types/tr.ts';

export function RemoveButton({
  remove,
  sureLabel = tr('Remove for Good'),
}: {
  readonly remove: () => unknown;
  readonly sureLabel?: string;
}) {
  const [isSure, setSure] = useState(false);
  return (
    <Button size="small" onClick={() => (isSure ? remove() : setSure(true))} onBlur={() => setSure(false)}>
      {isSure ? sureLabel : tr('Remove')}
    </Button>
  );
}
