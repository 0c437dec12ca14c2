/*
 * Runs a table of typed texts through `completeAddress`: sites gain https, mail gains mailto, and
 * places, files and whatever has a scheme stay.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { completeAddress } from './complete-address.ts';

test('what people type becomes the address that they mean', () => {
  // 'report.docx' also has the form of a site and stays only for its ending; the slash makes
  // 'example.org/report.pdf' a site.
  const cases: Readonly<Record<string, string>> = {
    ' example.org/a?b ': 'https://example.org/a?b',
    'www.example.co.uk': 'https://www.example.co.uk',
    'münchen.de': 'https://münchen.de',
    'ann@example.org': 'mailto:ann@example.org',
    'mailto:ann@example.org': 'mailto:ann@example.org',
    'http://example.org': 'http://example.org',
    '#Summary': '#Summary',
    'Report 2026.xlsx': 'Report 2026.xlsx',
    'report.docx': 'report.docx',
    'example.org/report.pdf': 'https://example.org/report.pdf',
    '../plans/a.pptx': '../plans/a.pptx',
    'C:\\Plans\\a.docx': 'C:\\Plans\\a.docx',
  };
  for (const [typed, address] of Object.entries(cases)) assert.equal(completeAddress(typed), address);
});
