/*
 * Feeds messages to a mocked SMS package and checks that listening resumes after each one until it
 * is stopped.
 */
import { addListener } from './events';
import { smsCode } from './smsCode';

type Heard = (event: { message: string }) => void;
const mockSms = { listeners: new Map<string, Heard>(), starts: 0 };
jest.mock('@avasapp/react-native-otp-autofill', () => ({
  AvasOtpAutofill: {
    addListener: (name: string, listener: Heard) => {
      mockSms.listeners.set(name, listener);
      return { remove: () => mockSms.listeners.delete(name) };
    },
    startOtpListener: async () => ++mockSms.starts > 0,
    stopSmsRetriever: async () => {},
  },
}));

test('Every code that arrives is reported, even a second one, until the user leaves the screen', () => {
  jest.useFakeTimers();
  const codes: string[] = [];
  addListener('onSmsCode', ({ code }) => codes.push(code));
  const receive = (code: string) => {
    // The second line also contains six digits, but only the first match counts as the code.
    mockSms.listeners.get('onSmsReceived')?.({ message: `Ruzuvavi: ${code}\n123456/abcd` });
    jest.runAllTimers();
  };
  expect(smsCode.startSmsCode!()).toBe(true);
  receive('004217');
  receive('991002');
  // One start comes from startSmsCode and one from the timer after each of the two messages, which
  // makes 3.
  expect([codes, mockSms.starts]).toEqual([['004217', '991002'], 3]);
  smsCode.stopSmsCode!();
  receive('555555');
  expect([codes.length, mockSms.starts]).toEqual([2, 3]);
});
