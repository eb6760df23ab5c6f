import type { media as English } from '../en/media';

export const media: typeof English = {
  mediaVideoTooBig: (mb) =>
    `Questo video è troppo grande da inviare, anche ridotto. Il limite è ${mb} MB: prova con un video più corto.`,
  mediaVideoTooLong: (seconds) =>
    `I video possono durare al massimo ${seconds} secondi. Taglia questo nell'app della galleria, poi invialo di nuovo.`,
  mediaStatusVideoTooLong: (seconds) =>
    `I video di stato possono durare al massimo ${seconds} secondi. Taglia questo nell'app della galleria, poi pubblicalo di nuovo.`,
  mediaFileTooBig: (mb) => `Questo file è troppo grande da inviare. Il limite è ${mb} MB.`,
  mediaSkipped: (count) =>
    count === 1
      ? '1 elemento è stato escluso; gli altri sono pronti da inviare.'
      : `${count} elementi sono stati esclusi; gli altri sono pronti da inviare.`,
  mediaTab: 'Media',
  docsTab: 'Documenti',
  linksTab: 'Link',
  nothingShared: 'Ancora niente di condiviso qui.',
  hdQuality: 'Qualità HD',
  crop: 'Ritaglia',
  rotate: 'Ruota',
  draw: 'Disegna',
  addText: 'Aggiungi testo',
  undo: 'Annulla',
  addCaption: 'Aggiungi una didascalia…',
  recordVideoMessage: 'Registra un videomessaggio',
  holdToRecordVideo:
    'Tieni premuto per registrare un video rotondo, rilascia per inviare. Scorri in su per bloccare, a sinistra per annullare. Un tocco torna ai messaggi vocali.',
  switchToVoiceMessage: 'Passa ai messaggi vocali',
  sendVideoMessage: 'Invia videomessaggio',
  stopAndReview: 'Ferma e guarda prima di inviare',
  discardVideoMessage: 'Elimina videomessaggio',
  lowStorage: "Non c'è abbastanza spazio libero su questo telefono. Libera un po' di spazio e riprova.",
  recordingInterrupted: 'La registrazione si è fermata. Puoi comunque inviarla o eliminarla.',
  cameraUnavailable: 'Impossibile avviare la fotocamera. Chiudi le altre app che la usano e riprova.',
};
