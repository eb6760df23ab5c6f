/**
 * Deletes the caller's account permanently, after checking the phone number and the two-step PIN. Others keep what they
 * received. The files are deleted first, and everything else with the account's row, so that a failed deletion can be
 * retried.
 */
import { field, handler, PHONE, Refusal } from '../_shared/answers.ts';
import { ask, caller, service } from '../_shared/clients.ts';
import { removeFiles } from '../_shared/files.ts';

const REFUSED: Record<string, [number, string]> = {
  wrong: [403, 'pin_wrong'],
  locked: [423, 'pin_locked'],
};

export default handler(async (body, req) => {
  const phone = field(body, 'phone', PHONE);
  const { user, client } = await caller(req);
  if (!user.email?.startsWith(`p${phone.slice(1)}@`)) throw new Refusal(403, 'phone_mismatch');

  const pin = typeof body.pin === 'string' ? body.pin : null;
  const { data: proof, error } = await client.rpc(pin ? 'check_pin' : 'has_pin', pin ? { pin } : {});
  if (error) throw new Error(`PIN: ${error.message}`);
  if (proof === true) throw new Refusal(403, 'pin_required');
  if (REFUSED[proof]) throw new Refusal(...REFUSED[proof]);

  const obstacle = await ask<string | null>('account_obstacle', { person: user.id });
  if (obstacle) throw new Refusal(409, obstacle);

  await removeFiles('account_files', { person: user.id });
  const gone = await service().auth.admin.deleteUser(user.id);
  if (gone.error && gone.error.code !== 'user_not_found') throw new Error(`account: ${gone.error.message}`);
  return { deleted: true };
});
