import type { media as English } from '../en/media';

export const media: typeof English = {
  mediaVideoTooBig: (mb) =>
    `Video hii ni kubwa mno kutumwa, hata baada ya kupunguzwa. Kikomo ni MB ${mb}: jaribu video fupi zaidi.`,
  mediaVideoTooLong: (seconds) =>
    `Video zinaweza kuwa na urefu wa hadi sekunde ${seconds}. Ipunguze kwenye programu yako ya matunzio, kisha uitume tena.`,
  mediaStatusVideoTooLong: (seconds) =>
    `Video za hali zinaweza kuwa na urefu wa hadi sekunde ${seconds}. Ipunguze kwenye programu yako ya matunzio, kisha uichapishe tena.`,
  mediaFileTooBig: (mb) => `Faili hii ni kubwa mno kutumwa. Kikomo ni MB ${mb}.`,
  mediaSkipped: (count) =>
    count === 1
      ? 'Kipengee 1 kimeachwa; vingine viko tayari kutumwa.'
      : `Vipengee ${count} vimeachwa; vingine viko tayari kutumwa.`,
  mediaTab: 'Media',
  docsTab: 'Hati',
  linksTab: 'Link',
  nothingShared: 'Bado hakuna kilichoshirikiwa hapa.',
  hdQuality: 'Ubora wa HD',
  crop: 'Punguza',
  rotate: 'Zungusha',
  draw: 'Chora',
  addText: 'Ongeza maandishi',
  undo: 'Tendua',
  addCaption: 'Ongeza maelezo…',
  recordVideoMessage: 'Rekodi ujumbe wa video',
  holdToRecordVideo:
    'Shikilia ili kurekodi video ya duara, achilia ili kutuma. Telezesha juu ili kufunga, kushoto ili kughairi. Ukigusa mara moja unarudi kwenye jumbe za sauti.',
  switchToVoiceMessage: 'Badili kwenda jumbe za sauti',
  sendVideoMessage: 'Tuma ujumbe wa video',
  stopAndReview: 'Simamisha na utazame kabla ya kutuma',
  discardVideoMessage: 'Futa ujumbe wa video',
  lowStorage: 'Simu hii haina nafasi ya kutosha. Ongeza nafasi kisha ujaribu tena.',
  recordingInterrupted: 'Kurekodi kumesimama. Bado unaweza kutuma au kufuta rekodi.',
  cameraUnavailable: 'Kamera haikuwaka. Funga programu nyingine zinazoitumia kisha ujaribu tena.',
};
