import { catalogueTexts } from '../screenTables/catalogue';
import { localDict, smallText } from '../smallText';
import { dictionary as fr } from './pack';

test.each([
  // The plural is for more than one, also where a text brings the number; the blank of its thousands is a narrow one.
  [fr.splitSent(0), 'Demandes envoyées à 0 personne.'],
  [fr.splitSent(1), 'Demandes envoyées à 1 personne.'],
  [fr.splitSent(2), 'Demandes envoyées à 2 personnes.'],
  [fr.admUsageStorageFiles('0,5'), '0,5 fichier'],
  [fr.admUsageStorageFiles('1,5'), '1,5 fichiers'],
  [fr.admUsageStorageFiles('1\u202f234'), '1\u202f234 fichiers'],
  [
    fr.sysTStart('Njangi', '1'),
    "La tontine «\u00a0Njangi\u00a0» a commencé avec 1 membre. L'ordre de passage est fixé.",
  ],
  [
    fr.sysTStart('Njangi', '12'),
    "La tontine «\u00a0Njangi\u00a0» a commencé avec 12 membres. L'ordre de passage est fixé.",
  ],
  // No sign begins a line.
  [fr.chatsEmptyTitle('Chantal'), 'Bienvenue, Chantal\u00a0!'],
  [fr.clearChatTitle, 'Vider cette discussion\u00a0?'],
  [smallText('fr', 'errOops'), 'Oups\u00a0!'],
  [localDict('catalogue', catalogueTexts, 'fr').visitText.slice(-2), '\u00a0?'],
  // The last day may be "Aujourd'hui", which takes no article.
  [fr.momentUntil(fr.today), "Moment, dernier jour\u00a0: Aujourd'hui"],
  // A name that begins with a vowel takes a short "de".
  [fr.theirWeakNetwork('Brice'), 'Le réseau de Brice est faible'],
  [fr.theirWeakNetwork('Élodie'), "Le réseau d'Élodie est faible"],
])('French reads right: %s', (said, right) => {
  expect(said).toBe(right);
});
