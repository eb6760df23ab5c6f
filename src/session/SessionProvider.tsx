/**
 * Provides all screens with the signed-in user and the functions to sign in and out. Mounted once, around all screens.
 */
import { createContext, type ReactNode, useContext, useEffect, useMemo } from 'react';
import { scripts } from '@/platform/scripts';
import { type CodeRequestOutcome, requestCode, verifyCode } from './codeSignIn';
import { type LinkSecrets, logOutComputers, signInLinked } from './linkedComputers';
import { renewDuePassword } from './newPassword';
import { type NameOutcome, saveProfile, setName } from './ownProfile';
import { type PasskeyOutcome, type PromptTexts, signInWithPasskey } from './passkeys';
import { type AccountProfile, type SignInOutcome, session } from './sessionState';
import { signOut } from './signOut';
import { startSession } from './startUp';
import { makeTransferCode, signInWithTransferCode, type TransferOutcome } from './transferCodes';

interface SessionState {
  /** False until it is known whether a user is signed in; then always true. */
  ready: boolean;
  user: AccountProfile | null;
  /** Signed in, and the backend has confirmed that there is no profile yet. */
  needsProfile: boolean;
  /** Signed in, but the backend has not confirmed yet whether there is a profile. */
  waitsForProfile: boolean;
  /** The number that is being signed in. */
  pendingPhone: string | null;
  /** How the last code was sent. */
  otpMode: 'sms' | 'test';

  requestCode: (phone: string) => Promise<CodeRequestOutcome>;
  verifyCode: (code: string) => Promise<SignInOutcome>;
  signInWithPasskey: (phone: string, texts: PromptTexts) => Promise<PasskeyOutcome>;
  saveProfile: (name: string) => Promise<NameOutcome>;
  setName: (name: string) => Promise<NameOutcome>;
  /** Null when no code could be created. */
  makeTransferCode: () => Promise<string | null>;
  signInWithTransferCode: (code: string) => Promise<TransferOutcome>;
  signInLinked: (secrets: LinkSecrets) => Promise<boolean>;
  logOutComputers: () => Promise<boolean>;
  signOut: typeof signOut;
}

const actions = {
  requestCode,
  verifyCode,
  signInWithPasskey,
  saveProfile,
  setName,
  makeTransferCode,
  signInWithTransferCode,
  signInLinked,
  logOutComputers,
  signOut,
};

const Context = createContext<SessionState | null>(null);

export function SessionProvider({ children }: { children: ReactNode }) {
  const facts = session.use();
  useEffect(() => {
    // Without a cached answer, the first screen depends on `startSession`, so the rest of the app must load at once.
    if (!session.get().ready) scripts.ready();
    return scripts.whenLoaded(startSession);
  }, []);
  const userId = facts.user?.id;
  useEffect(() => {
    return userId ? scripts.whenLoaded(() => void renewDuePassword()) : undefined;
  }, [userId]);

  const value = useMemo(() => {
    const { ready, accountId, user, hasNoProfile, signingIn, pendingPhone, otpMode } = facts;
    const isUnknown = accountId !== null && user === null;
    return {
      ready,
      user,
      needsProfile: isUnknown && hasNoProfile,
      waitsForProfile: ready && isUnknown && !hasNoProfile && !signingIn,
      pendingPhone,
      otpMode,
      ...actions,
    };
  }, [facts]);
  return <Context.Provider value={value}>{children}</Context.Provider>;
}

export function useSession(): SessionState {
  const value = useContext(Context);
  if (!value) throw new Error('useSession must be used inside SessionProvider');
  return value;
}
