/** Error texts of the sign-in screens. Null when the outcome needs no text. */
import type { Dictionary } from '@/i18n/en';
import type { CodeRequestOutcome } from '@/session/codeSignIn';
import type { PasskeyOutcome } from '@/session/passkeys';
import type { SignInOutcome } from '@/session/sessionState';
import type { TransferOutcome } from '@/session/transferCodes';

const bannedText = (t: Dictionary) => `${t.admBannedTitle}. ${t.admBannedContact}`;

export const tooManyText = (t: Dictionary, seconds: number) => t.codeTooMany(Math.max(1, Math.ceil(seconds / 60)));

export function requestProblem(outcome: CodeRequestOutcome, t: Dictionary): string | null {
  switch (outcome) {
    case 'sent':
    case 'test':
    case 'wait':
      return null;
    case 'country':
      return t.otpCountry;
    case 'tooMany':
      return t.otpTooMany;
    case 'offline':
      return t.offline;
    case 'busy':
      return t.otpBusy;
  }
}

export function codeProblem(outcome: SignInOutcome, t: Dictionary): string | null {
  switch (outcome) {
    case 'ok':
    case 'needsProfile':
      return null;
    case 'wrong':
      return t.codeWrong;
    case 'taken':
      return t.codeTaken;
    case 'locked':
      return t.codeLocked;
    case 'banned':
      return bannedText(t);
    case 'offline':
      return t.offline;
    case 'tryLater':
      return t.tryLater;
  }
}

export function passkeyProblem(outcome: PasskeyOutcome, t: Dictionary): string | null {
  switch (outcome) {
    case 'ok':
    case 'needsProfile':
    case 'cancelled':
      return null;
    case 'offline':
      return t.offline;
    case 'banned':
      return bannedText(t);
    case 'tryLater':
      return t.tryLater;
    case 'none':
    case 'wrong':
    case 'locked':
    case 'failed':
      return t.passkeyFailed;
  }
}

export function transferProblem(outcome: TransferOutcome, t: Dictionary): string | null {
  switch (outcome) {
    case 'ok':
    case 'needsProfile':
      return null;
    case 'wrong':
      return t.transferWrong;
    case 'offline':
      return t.offline;
    case 'tryLater':
      return t.tryLater;
  }
}
