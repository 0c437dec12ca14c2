/*
 * Gives `launchFiles` five arguments: the flag drops out, a relative name and an escaped address
 * become paths, and a broken escape and a foreign host come back unchanged as unreadable.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { launchFiles } from './launch-files.ts';

test('an address that leads to no file keeps none of the others from opening', {
  skip: process.platform === 'win32',
}, () => {
  const given = [
    'a.docx',
    '--flag',
    'file:///data/b%20c.docx',
    'file:///data/100%.docx',
    'file://nas/d.docx',
  ];
  assert.deepEqual(launchFiles({ arguments: given, folder: '/home', repeated: false }), {
    paths: ['/home/a.docx', '/data/b c.docx'],
    unreadable: ['file:///data/100%.docx', 'file://nas/d.docx'],
  });
});
