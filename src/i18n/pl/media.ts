export const media = {
  mediaVideoTooBig: (mb: number) =>
    `Ten film jest za duży, aby go wysłać, nawet po zmniejszeniu. Limit to ${mb} MB: spróbuj z krótszym filmem.`,
  mediaVideoTooLong: (seconds: number) =>
    `Film może trwać najwyżej ${seconds} s. Przytnij go w aplikacji galerii i wyślij jeszcze raz.`,
  mediaStatusVideoTooLong: (seconds: number) =>
    `Film w statusie może trwać najwyżej ${seconds} s. Przytnij go w aplikacji galerii i opublikuj jeszcze raz.`,
  mediaFileTooBig: (mb: number) => `Ten plik jest za duży, aby go wysłać. Limit to ${mb} MB.`,
  mediaSkipped: (count: number) =>
    count === 1
      ? 'Pominięto 1 plik; pozostałe są gotowe do wysłania.'
      : `Pominięte pliki: ${count}; pozostałe są gotowe do wysłania.`,
  mediaTab: 'Multimedia',
  docsTab: 'Dokumenty',
  linksTab: 'Linki',
  nothingShared: 'Nic tu jeszcze nie ma.',
  hdQuality: 'Jakość HD',
  crop: 'Przytnij',
  rotate: 'Obróć',
  draw: 'Rysuj',
  addText: 'Dodaj tekst',
  undo: 'Cofnij',
  addCaption: 'Dodaj podpis…',
  recordVideoMessage: 'Nagraj wiadomość wideo',
  holdToRecordVideo:
    'Przytrzymaj, aby nagrać okrągły film, puść, aby wysłać. Przesuń w górę, aby zablokować, w lewo, aby anulować. Dotknięcie przywraca wiadomości głosowe.',
  switchToVoiceMessage: 'Przełącz na wiadomości głosowe',
  sendVideoMessage: 'Wyślij wiadomość wideo',
  stopAndReview: 'Zatrzymaj i obejrzyj przed wysłaniem',
  discardVideoMessage: 'Usuń wiadomość wideo',
  lowStorage: 'Na tym telefonie brakuje miejsca. Zwolnij trochę miejsca i spróbuj ponownie.',
  recordingInterrupted: 'Nagrywanie przerwane. Nadal możesz je wysłać lub usunąć.',
  cameraUnavailable: 'Nie udało się włączyć aparatu. Zamknij inne aplikacje, które go używają, i spróbuj ponownie.',
};
