/** Reads the sign-in code from its SMS. Google's services only deliver messages that end with this app's own hash. */
import type { Operations, Subscription } from '../operations';
import { emit } from './events';

const reader = () =>
  require('@avasapp/react-native-otp-autofill') as typeof import('@avasapp/react-native-otp-autofill');

/** After each message the package cleans up, which would stop a listener that starts at once. */
const AGAIN_MS = 1000;

let heard: Subscription[] = [];
let timer: ReturnType<typeof setTimeout> | undefined;

function stopHearing(): void {
  clearTimeout(timer);
  for (const one of heard.splice(0)) one.remove();
}

export const smsCode: Partial<Operations> = {
  startSmsCode() {
    const sms = reader().AvasOtpAutofill;
    const listen = () => void sms.startOtpListener().catch(() => {});
    // The listener receives only one message, within five minutes. The user may request another code.
    const goOn = () => {
      timer = setTimeout(listen, AGAIN_MS);
    };
    stopHearing();
    heard = [
      sms.addListener('onTimeout', goOn),
      sms.addListener('onSmsReceived', ({ message }) => {
        goOn();
        const code = /\b\d{6}\b/.exec(message)?.[0];
        if (code) emit('onSmsCode', { code });
      }),
    ];
    listen();
    return true;
  },

  stopSmsCode() {
    stopHearing();
    return reader().AvasOtpAutofill.stopSmsRetriever();
  },
};
