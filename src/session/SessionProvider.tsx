/** Tells every screen who is signed in and gives it the ways in and out. Mounted once, around all screens. */
import { createContext, type ReactNode, useContext, useEffect, useMemo } from 'react';
import { supabase } from '@/foundation/backend';
import { appState } from '@/platform/appState';
import { network } from '@/platform/network';
import { type CodeRequestOutcome, requestCode, verifyCode } from './codeSignIn';
import { saveProfile, setName } from './ownProfile';
import { type PasskeyOutcome, type PromptTexts, signInWithPasskey } from './passkeys';
import { type AccountProfile, refreshProfile, type SignInOutcome, session, setAccount } from './sessionState';
import { isSigningOut, sessionLost, signOut } from './signOut';
import { restoreSession } from './startUp';

export interface SessionState {
  /** False until it is known whether somebody is signed in; then true for good. */
  ready: boolean;
  user: AccountProfile | null;
  /** Signed in, and the backend said that there is no profile yet. */
  needsProfile: boolean;
  /** Signed in, but the backend has yet to say whether there is a profile. */
  waitsForProfile: boolean;
  /** The number that is being signed in. */
  pendingPhone: string | null;
  /** How the last code was sent. */
  otpMode: 'sms' | 'test';

  requestCode: (phone: string) => Promise<CodeRequestOutcome>;
  verifyCode: (code: string) => Promise<SignInOutcome>;
  signInWithPasskey: (phone: string, texts: PromptTexts) => Promise<PasskeyOutcome>;
  saveProfile: (name: string) => Promise<boolean>;
  setName: (name: string) => Promise<boolean>;
  /** Asks for the profile again; false when there was no answer. */
  refreshProfile: () => Promise<boolean>;
  signOut: () => Promise<void>;
}

const actions = { requestCode, verifyCode, signInWithPasskey, saveProfile, setName, refreshProfile, signOut };

const Context = createContext<SessionState | null>(null);

/** Follows the auth service, also what other tabs do and what was decided on other devices. */
function followSession(): () => void {
  const { data } = supabase.auth.onAuthStateChange((event, login) => {
    if (event === 'INITIAL_SESSION' || isSigningOut()) return;
    if (login) setAccount(login.user.id);
    else sessionLost();
  });

  /** A session that was ended elsewhere goes on working for up to an hour unless the service is asked about it. */
  const notice = () => {
    if (session.get().accountId) supabase.auth.getUser().catch(() => {});
  };
  const stopPhase = appState.onAppPhase((phase) => {
    if (phase === 'active') notice();
  });
  const stopNetwork = network.onNetwork((online) => {
    if (online && !session.get().user) refreshProfile();
  });
  restoreSession().then(notice);

  return () => {
    data.subscription.unsubscribe();
    stopPhase();
    stopNetwork();
  };
}

export function SessionProvider({ children }: { children: ReactNode }) {
  const facts = session.use();
  useEffect(followSession, []);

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
