// What is done with lists.
import { tr } from '#types/tr.ts';
import { type CommandArea, command } from './command-list.ts';

export const dataCommands: CommandArea = ({ client }) => [
  command('data.ascending', tr('Sort A to Z'), () => client.run('sort', false), {
    icon: 'TextSortAscending',
  }),
  command('data.descending', tr('Sort Z to A'), () => client.run('sort', true), {
    icon: 'TextSortDescending',
  }),
];
