/**
 * Removes files that nothing shows any more and that no phone removed. The database calls it every few minutes. Anybody may:
 * it takes nothing from the caller and tells nothing.
 */
import { handler } from '../_shared/answers.ts';
import { removeFiles } from '../_shared/files.ts';

export default handler(async () => {
  await removeFiles('trash_files');
  return {};
});
