import type { media as English } from '../en/media';

export const media: typeof English = {
  mediaVideoTooBig: (mb) =>
    `Deze video is te groot om te versturen, zelfs verkleind. De limiet is ${mb} MB: probeer een kortere video.`,
  mediaVideoTooLong: (seconds) =>
    `Video's mogen maximaal ${seconds} seconden duren. Kort deze in met je galerij-app en verstuur hem dan opnieuw.`,
  mediaStatusVideoTooLong: (seconds) =>
    `Statusvideo's mogen maximaal ${seconds} seconden duren. Kort deze in met je galerij-app en plaats hem dan opnieuw.`,
  mediaFileTooBig: (mb) => `Dit bestand is te groot om te versturen. De limiet is ${mb} MB.`,
  mediaSkipped: (count) =>
    count === 1
      ? '1 item is weggelaten; de andere staan klaar om te versturen.'
      : `${count} items zijn weggelaten; de andere staan klaar om te versturen.`,
  mediaTab: 'Media',
  docsTab: 'Documenten',
  linksTab: 'Links',
  nothingShared: 'Hier is nog niets gedeeld.',
  hdQuality: 'HD-kwaliteit',
  crop: 'Bijsnijden',
  rotate: 'Draaien',
  draw: 'Tekenen',
  addText: 'Tekst toevoegen',
  undo: 'Ongedaan maken',
  addCaption: 'Bijschrift toevoegen…',
  recordVideoMessage: 'Videobericht opnemen',
  holdToRecordVideo:
    'Houd ingedrukt om een ronde video op te nemen, laat los om te versturen. Veeg omhoog om vast te zetten, naar links om te annuleren. Eén tik gaat terug naar spraakberichten.',
  switchToVoiceMessage: 'Overschakelen naar spraakberichten',
  sendVideoMessage: 'Videobericht versturen',
  stopAndReview: 'Stoppen en bekijken voor het versturen',
  discardVideoMessage: 'Videobericht verwijderen',
  lowStorage: 'Er is niet genoeg vrije ruimte op deze telefoon. Maak wat ruimte vrij en probeer het opnieuw.',
  recordingInterrupted: 'De opname is gestopt. Je kunt hem nog versturen of verwijderen.',
  cameraUnavailable: 'De camera kon niet starten. Sluit andere apps die hem gebruiken en probeer het opnieuw.',
};
