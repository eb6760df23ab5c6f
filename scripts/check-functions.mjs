// Checks that the hosted service would find the packages of each function.
import { existsSync, readdirSync } from 'node:fs';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { bundle, fail, root } from './lib/tools.mjs';

const [file] = await bundle(['backend/functionBundle.ts'], 'check');
const { bundleFunction } = await import(pathToFileURL(file));
const folder = join(root, 'supabase', 'functions');
const names = readdirSync(folder).filter((name) => existsSync(join(folder, name, 'index.ts')));
const results = await Promise.allSettled(names.map((name) => bundleFunction(folder, name)));
const problems = results.flatMap(({ reason }) => reason?.message ?? []);
if (problems.length) fail(problems.join('\n'));
