import { emailFor, phoneOf } from './phoneAccounts';

test('Only the email address of an account is converted back to a phone number', () => {
  const mail = emailFor('+237 650-00 00 01');
  expect(phoneOf(mail)).toBe('+237650000001');
  const domain = mail.split('@')[1];
  for (const other of [
    `p12345@${domain}`,
    `237650000001@${domain}`,
    'p237650000001@mail.example',
    `px1@${domain}`,
    undefined,
  ]) {
    expect(phoneOf(other)).toBeNull();
  }
});
