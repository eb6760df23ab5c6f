import type { media as English } from '../en/media';

export const media: typeof English = {
  mediaVideoTooBig: (mb) =>
    `Bu video küçültülmüş hâliyle bile gönderilemeyecek kadar büyük. Sınır ${mb} MB: daha kısa bir video dene.`,
  mediaVideoTooLong: (seconds) =>
    `Videolar en fazla ${seconds} saniye olabilir. Bunu galeri uygulamanda kırp, sonra yeniden gönder.`,
  mediaStatusVideoTooLong: (seconds) =>
    `Durum videoları en fazla ${seconds} saniye olabilir. Bunu galeri uygulamanda kırp, sonra yeniden paylaş.`,
  mediaFileTooBig: (mb) => `Bu dosya gönderilemeyecek kadar büyük. Sınır ${mb} MB.`,
  mediaSkipped: (count) => `${count} öğe dışarıda bırakıldı; diğerleri gönderilmeye hazır.`,
  mediaTab: 'Medya',
  docsTab: 'Belgeler',
  linksTab: 'Bağlantılar',
  nothingShared: 'Burada henüz bir şey paylaşılmadı.',
  hdQuality: 'HD kalite',
  crop: 'Kırp',
  rotate: 'Döndür',
  draw: 'Çiz',
  addText: 'Metin ekle',
  undo: 'Geri al',
  addCaption: 'Açıklama ekle…',
  recordVideoMessage: 'Video mesajı kaydet',
  holdToRecordVideo:
    'Yuvarlak video kaydetmek için basılı tut, göndermek için bırak. Kilitlemek için yukarı, iptal için sola kaydır. Bir dokunuş sesli mesajlara geri döner.',
  switchToVoiceMessage: 'Sesli mesajlara geç',
  sendVideoMessage: 'Video mesajını gönder',
  stopAndReview: 'Durdur ve göndermeden önce izle',
  discardVideoMessage: 'Video mesajını sil',
  lowStorage: 'Bu telefonda yeterli boş alan yok. Biraz yer açıp tekrar dene.',
  recordingInterrupted: 'Kayıt durdu. Onu yine de gönderebilir veya silebilirsin.',
  cameraUnavailable: 'Kamera başlatılamadı. Onu kullanan diğer uygulamaları kapatıp tekrar dene.',
};
