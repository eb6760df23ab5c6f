/** Creates an account through the app's own services in the user's browser. The app then starts signed in. */
import { setupKeys } from '@/keys/keyRing';
import { secureItems } from '@/platform/secureItems';
import { requestCode, verifyCode } from '@/session/codeSignIn';
import { saveProfile } from '@/session/ownProfile';
import { session } from '@/session/sessionState';
import { startSession } from '@/session/startUp';

export async function signUp(phone: string, code: string, name: string): Promise<string> {
  await secureItems.open();
  startSession();
  await requestCode(phone);
  const outcome = await verifyCode(code);
  if (outcome !== 'needsProfile') throw new Error(`The code led to "${outcome}"`);
  const saved = await saveProfile(name);
  if (saved !== true) throw new Error(`The name led to "${saved}"`);
  const { id } = session.get().user!;
  const keys = await setupKeys(id);
  if (keys !== 'ok') throw new Error(`The keys led to "${keys}"`);
  return id;
}
