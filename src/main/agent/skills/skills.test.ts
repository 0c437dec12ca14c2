/*
 * Runs the skills code against real files in one temporary folder, from finding and loading skills
 * through drafts and packages to editing. A single `Skills` and one project are shared, so what
 * one test writes under `global` or `project` is still there for the next. The account and the
 * office reader are replaced by small stubs, while reading, links, zips and digests are real. A
 * project's skills count for the agent once `agreedTo` has answered for their present digests, so
 * it has to run after the files are written.
 */
import assert from 'node:assert/strict';
import {
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { after, test } from 'node:test';
import { strToU8, unzipSync, zipSync } from 'fflate';
import { invokedSkillNames, skillNameFrom } from '#shared/agent/skills.ts';
import type { AccountSkills } from './account-skills.ts';
import { skillDraftProblem, skillMarkdown } from './editing/draft.ts';
import { packageFromFolder, packageFromZip } from './editing/packages.ts';
import { SkillEditing, skillFolderFor } from './editing/skill-editing.ts';
import { frontMatterKeys } from './front-matter.ts';
import { localSkillsIn, readLocalSkill, realFileInSkill } from './local-skills.ts';
import { PART_CHARS, textPart } from './skill-texts.ts';
import { Skills } from './skills.ts';

const folder = mkdtempSync(join(tmpdir(), 'kestro-skills-'));
after(() => rmSync(folder, { recursive: true, force: true }));

/**
 * Parent folders are made on the way, so a test can name a deep path at once; the absolute path
 * comes back for calls that need one.
 */
const write = (path: string, text: string) => {
  const file = join(folder, path);
  mkdirSync(dirname(file), { recursive: true });
  writeFileSync(file, text);
  return file;
};
/**
 * The values go into the YAML unquoted, so a name or description given here has to be valid as a
 * plain scalar.
 */
const manifest = (name: string, description = 'Of use.', body = 'Do it.') =>
  `---\nname: ${name}\ndescription: ${description}\n---\n${body}\n`;

/**
 * With an empty list `resolveAll` has no account skill to map, so the other account methods are
 * not reached and can be absent; hence the cast below.
 */
const signedOut = { accountSkills: async () => ({ skills: [], status: { state: 'signed-out' } }) };
const skills = new Skills({
  builtInDir: join(import.meta.dirname, 'built-in'),
  userSkillsDir: join(folder, 'global'),
  account: signedOut as unknown as AccountSkills,
  // Answers by kind and ignores the bytes, so a file holding just `x` can pass as a docx.
  readOffice: async kind => [`text of a ${kind}`],
});
/**
 * Carries no answers, so by itself it leaves the project's own skills out of `agentSkills`.
 */
const project = { root: join(folder, 'project') };
/** With the person's word for all skills that lie in it now. */
const agreedTo = async () => {
  // The digests are taken from the files as they lie now; a later change gives a digest that has
  // no answer here.
  const own = await skills.ownInstructions(project);
  return { ...project, instructionAnswers: Object.fromEntries(own.map(({ digest }) => [digest, true])) };
};

test('all skills that come along can be used, and say when', async () => {
  const found = await localSkillsIn(skills.scopeDir('builtin'));
  // `localSkillsIn` gives an empty list for a folder it can't read, and the loop below would then
  // pass without checking a thing.
  assert.ok(found.length >= 5);
  for (const { name, dir, problem } of found)
    assert.deepEqual([problem, dir.endsWith(name)], [undefined, true]);
});

test('a project’s skill stands in the place of others of its name; long files come in parts', async () => {
  write('global/proofread/SKILL.md', manifest('proofread', 'Mine.'));
  write(
    'project/.kestro/skills/Proof/SKILL.md',
    `\uFEFF${manifest('proofread', 'The project’s.', 'Read it aloud.')}`,
  );
  // One character over a part: 40,001 / 40,000 rounds up to two parts, the second holding a single
  // `a`.
  write('project/.kestro/skills/Proof/references/terms.txt', 'a'.repeat(PART_CHARS + 1));
  write('project/.kestro/skills/Proof/assets/plan.docx', 'x');
  const project = await agreedTo();
  const prompt = await skills.skillsPrompt(project);
  assert.match(prompt, /- proofread: The project’s\./);
  assert.ok(!prompt.includes('Mine.'));

  const text = await skills.loadSkill('proofread', undefined, project);
  assert.match(
    text,
    /^Read it aloud\.[\s\S]*assets\/plan\.docx, references\/terms\.txt[\s\S]*\/skills\/proofread"\.$/,
  );
  assert.equal(await skills.loadSkill('proofread', 'assets/plan.docx', project), 'text of a docx');
  // Part 7 is brought down to the last one, 2, whose slice is the one remaining character; being
  // last, it names no next part.
  const second = await skills.loadSkill('proofread', 'references/terms.txt', project, 7);
  assert.equal(second, 'a\n\n[Part 2 of 2 of references/terms.txt.]');
  await assert.rejects(
    skills.loadSkill('nothing', undefined, project),
    /The available skills are: proofread/,
  );
  // Exactly one full part comes back unchanged, without the line that counts parts.
  assert.equal(textPart('a'.repeat(PART_CHARS), 'n', 'f'), 'a'.repeat(PART_CHARS));

  const { names, note } = await skills.skillActivations('Please /proofread it, not /nothing', project);
  assert.deepEqual(names, ['proofread']);
  assert.match(
    note,
    /^\[The user invoked the skill "\/proofread"[\s\S]*<skill name="proofread">\nRead it aloud/,
  );
  // A script gets the path of the real file, so it reads all 40,001 characters rather than a part.
  const script = await skills.scriptFile('/skills/proofread/references/terms.txt', project);
  assert.equal(readFileSync(script, 'utf8').length, PART_CHARS + 1);

  // The digest covers the files beside SKILL.md too. Changing this one leaves the earlier yes
  // without a match, so the project's skill drops out and the global one of the same name takes
  // its place.
  write('project/.kestro/skills/Proof/references/terms.txt', 'Send it to me.');
  assert.match(
    await skills.skillsPrompt(project),
    /- proofread: Mine\./,
    'a changed skill is asked about anew',
  );
});

test('no file leads out of a skill', async () => {
  const dir = dirname(write('links/SKILL.md', manifest('links')));
  write('secret.txt', 'secret');
  symlinkSync(join(folder, 'secret.txt'), join(dir, 'way-out.txt'));
  // The first and last fail on the path alone, as `.` is the folder itself and not something below
  // it. The link has a harmless path and is caught once `realpath` shows where it leads.
  for (const file of ['../secret.txt', 'way-out.txt', '.'])
    await assert.rejects(realFileInSkill(dir, file), /Files must be inside the skill\./);
});

test('names are those that people write behind a slash', () => {
  assert.equal(skillNameFrom(' Monthly Report (v2)! '), 'monthly-report-v2');
  assert.equal(skillNameFrom('Отчёт'), 'отчёт');
  // `and/b` and the address have their slash inside a word, `/d` is not a known name, and the
  // second `/a` adds nothing.
  const called = invokedSkillNames('/a and/b (/c) /a, http://x/b /d', ['a', 'b', 'c']);
  assert.deepEqual(called, ['a', 'c']);
});

test('a draft is kept only whole, and leaves what else its file says', () => {
  const draft = { name: 'report', description: ' When. ', instructions: '\nDo.\n' };
  const cases: readonly [Partial<typeof draft>, RegExp][] = [
    [{ name: 'My Report' }, /small letters/],
    [{ description: ' ' }, /Describe when/],
    [{ description: 'a'.repeat(1025) }, /under 1024 characters/],
    [{ instructions: ' ' }, /Write the instructions/],
  ];
  for (const [change, problem] of cases) assert.match(skillDraftProblem({ ...draft, ...change })!, problem);
  // 1024 characters still pass; the case above with 1025 is the first length refused.
  assert.equal(skillDraftProblem({ ...draft, description: 'a'.repeat(1024) }), undefined);

  const before = '---\nlicense: MIT # ours\nname: old\nmetadata:\n  a: 1\n---\nOld.';
  // `name` is changed where it stood and the missing `description` is added at the end, while the
  // licence, its comment and the nested record stay.
  const after = '---\nlicense: MIT # ours\nname: report\nmetadata:\n  a: 1\ndescription: When.\n---\n\nDo.\n';
  assert.equal(skillMarkdown(draft, before), after);
  // A lone word, an unclosed list and a file with no head give nothing to keep, so a new head is
  // written.
  for (const broken of ['---\nword\n---\nOld.', '---\na: [\n---\n', 'No head.'])
    assert.equal(skillMarkdown(draft, broken), '---\nname: report\ndescription: When.\n---\n\nDo.\n');
  // `metadata` is a record and so left out, and the YAML comment is not part of the licence's
  // value.
  assert.deepEqual(frontMatterKeys(before), { license: 'MIT', name: 'old' });
});

test('packages are taken without what leads out of them', async () => {
  const zipped = (files: Record<string, string>) =>
    zipSync(Object.fromEntries(Object.entries(files).map(([name, text]) => [name, strToU8(text)])));
  const names = (files: Record<string, string>) => [...packageFromZip(zipped(files)).files.keys()].sort();
  const tool = { 'tool/SKILL.md': manifest('tool'), 'tool/scripts/run.py': '1', '__MACOSX/tool/._a': '' };
  assert.deepEqual(names(tool), ['SKILL.md', 'scripts/run.py']);
  assert.equal(packageFromZip(zipped(tool)).folder, 'tool');
  // With a SKILL.md at the top, the one in `x` is an ordinary file and no folder is stripped. The
  // other paths climb out, by either slash, or are absolute.
  const odd = {
    'SKILL.md': 'a',
    'x/SKILL.md': 'b',
    '../out': '',
    'x/../../out': '',
    '..\\out': '',
    'C:/out': '',
    '/abs': '',
  };
  assert.deepEqual(names(odd), ['SKILL.md', 'x/SKILL.md']);
  assert.throws(() => packageFromZip(zipped({ 'a/b/SKILL.md': '' })), /no SKILL\.md in this file/);
  assert.throws(() => packageFromZip(strToU8('no zip')), /no SKILL\.md|damaged/);
  // The limit is lowered to 1000 here. 2000 equal letters zip to far less, so it is the unpacked
  // size that counts.
  assert.throws(() => packageFromZip(zipped({ 'SKILL.md': 'a'.repeat(2000) }), 1000), /larger than 100 MB/);

  write('many/one/SKILL.md', 'a');
  assert.deepEqual([...(await packageFromFolder(join(folder, 'many'))).files.keys()], ['SKILL.md']);
  // One subfolder with a SKILL.md was taken as the skill; with two there is no telling which is
  // meant.
  write('many/two/SKILL.md', 'a');
  await assert.rejects(packageFromFolder(join(folder, 'many')), /no SKILL\.md in this folder/);
});

test('a skill is written, gets files, is copied over another, and exported', async () => {
  const trashed: string[] = [];
  const target = join(folder, 'out.zip');
  const editing = new SkillEditing({
    skills,
    dialogs: { open: async () => [], save: async () => target },
    system: {
      // Really moves the folder away, so its old place is free for the copy that follows; the
      // count keeps the names in the trash apart.
      async moveToTrash(path) {
        trashed.push(path);
        renameSync(path, join(folder, `trash-${trashed.length}`));
      },
    },
    application: { folder: () => folder },
    changed: () => {},
  });
  const draft = { name: 'letters', description: 'For letters.', instructions: 'Be kind.' };
  await editing.saveSkill(draft, 'global');
  await assert.rejects(editing.saveSkill(draft, 'global'), /already/);
  const ref = { scope: 'global', name: 'letters' } as const;
  // The folder at the end is passed over, and the capital letters of `.PDF` don't matter for where
  // a file goes.
  const files = [write('Offer.PDF', '1'), write('logo.png', '2'), folder];
  assert.deepEqual((await editing.addSkillFiles(ref, undefined, undefined, files)).files, [
    'assets/logo.png',
    'references/Offer.PDF',
  ]);
  assert.equal(skillFolderFor('run.PY'), 'scripts');

  assert.ok('name' in (await editing.copySkill(ref, 'project', project)));
  // Without the last argument a taken name is answered with a conflict and nothing goes to the
  // trash; with `true` the old copy is moved there first.
  assert.deepEqual(await editing.copySkill(ref, 'project', project), { conflict: 'letters' });
  assert.equal(trashed.length, 0);
  assert.ok('name' in (await editing.copySkill(ref, 'project', project, project, true)));
  assert.equal(trashed.length, 1);
  await assert.rejects(editing.saveSkill(draft, 'builtin'), /Copy it to change it/);

  await editing.exportSkill(ref);
  const zip = unzipSync(readFileSync(target));
  assert.deepEqual(Object.keys(zip).sort(), [
    'letters/SKILL.md',
    'letters/assets/logo.png',
    'letters/references/Offer.PDF',
  ]);
  // Reads back the zip just exported, over the skill of the same name. The two files are those
  // beside SKILL.md, which `files` leaves out.
  const again = await editing.importSkill('file', 'global', undefined, undefined, true, target);
  assert.equal(again && 'name' in again && again.files.length, 2);
  // No folder with a leading dot may be left behind among the skills once the import is done.
  assert.ok(readdirSync(join(folder, 'global')).every(name => !name.startsWith('.')));
  assert.match((await readLocalSkill(join(folder, 'global/letters')))!.description, /letters/);
});
