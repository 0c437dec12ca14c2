// What is done with the selected pictures, shapes and charts.
import { command } from '#pages/shared/commands/command.ts';
import { tr } from '#types/tr.ts';
import type { CommandArea } from './command-list.ts';

export const objectCommands: CommandArea = ({ client }, { objects }) => {
  const enabled = objects.length > 0;
  const turns = objects.some(each => each.turns);
  return [
    command('object.front', tr('Bring to Front'), () => client.run('orderSelected', 'front'), {
      icon: 'PositionToFront',
      enabled,
    }),
    command('object.back', tr('Send to Back'), () => client.run('orderSelected', 'back'), {
      icon: 'PositionToBack',
      enabled,
    }),
    command('object.turnRight', tr('Rotate Right 90°'), () => client.run('turnSelected', 90), {
      enabled: turns,
    }),
    command('object.turnLeft', tr('Rotate Left 90°'), () => client.run('turnSelected', -90), {
      enabled: turns,
    }),
    command('object.flipAcross', tr('Flip Horizontal'), () => client.run('flipSelected', 'horizontal'), {
      enabled: turns,
    }),
    command('object.flipOver', tr('Flip Vertical'), () => client.run('flipSelected', 'vertical'), {
      enabled: turns,
    }),
    command('object.delete', tr('Delete Object'), () => client.run('removeObjects'), {
      icon: 'Delete',
      enabled,
    }),
    command('object.next', tr('Select Next Object'), () => client.run('selectObjectBeside', 1), {
      shortcut: 'Mod+Alt+5',
    }),
  ];
};

/** In the order of their menu. */
export const objectMenu: readonly string[] = [
  'object.front',
  'object.back',
  '',
  'object.turnRight',
  'object.turnLeft',
  'object.flipAcross',
  'object.flipOver',
  '',
  'object.delete',
];
