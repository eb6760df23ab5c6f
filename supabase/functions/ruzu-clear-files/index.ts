/**
 * Deletes files that nothing uses any more and that no phone has deleted. The database calls this function every few
 * minutes. It needs no authentication, because it takes no input and returns nothing.
 */
import { afterAnswer } from '../_shared/afterAnswer.ts';
import { handler } from '../_shared/answers.ts';
import { removeFiles } from '../_shared/files.ts';

export default handler(async () => {
  afterAnswer(removeFiles('trash_files'));
  return {};
});
