/*
 * Runs the shared file cases on the browser's `files`, each under a path named after its case.
 */
import { fileCases } from '../../tests/browser/files.cases';
import { files } from './files.web';

test.each(fileCases)('%s', async (what, run) => {
  await run(files, files.join(files.cacheFolder, what));
});
