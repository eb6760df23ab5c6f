import { mentionsOffAppPayment } from './offAppPayment';

const NUMBER = '677 12 34 56';

test.each([
  ["Envoie-moi l'argent", true],
  ['Envoie-moi l’argent', true],
  ["ENVOYEZ MOI DE L'ARGENT", true],
  ['Voici mon numéro\nOM', true],
  ['You can pay by OM', true],
  ['Il faut faire une avance', true],
  ['Let us do it outside the app', true],
  [`Paye au ${NUMBER.replaceAll(' ', '')}`, true],
  [`Send 5000 to ${NUMBER}`, true],
  [`Send it to ${NUMBER}`, false],
  [`Appelle-moi au ${NUMBER}`, false],
  ['om', false],
  ['I will pay you a visit, the party starts at 20', false],
  ['', false],
])('"%s" asks for money outside the app: %s', (text, expected) => {
  expect(mentionsOffAppPayment(text)).toBe(expected);
});
