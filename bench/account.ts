import { setActiveUid } from '@/foundation/account';
import { setupKeys } from '@/keys/keyRing';
import { secureItems } from '@/platform/secureItems';
import { requestCode, verifyCode } from '@/session/codeSignIn';
import { saveProfile } from '@/session/ownProfile';
import { session } from '@/session/sessionState';

/** Signs the page up with an account of its own at the backend that served it; gives its id. */
export async function newAccount(): Promise<string> {
  await secureItems.open();
  await requestCode(`+23765${String(Math.random()).slice(2, 9)}`);
  await verifyCode('123456');
  await saveProfile('Bench');
  const { accountId } = session.get();
  if (!accountId || (await setupKeys(accountId)) !== 'ok') throw new Error('No account could be made');
  setActiveUid(accountId);
  return accountId;
}
