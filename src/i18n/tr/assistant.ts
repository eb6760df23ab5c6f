import type { assistant as English } from '../en/assistant';

export const assistant: typeof English = {
  transcriptEmpty: '(kelime duyulmadı)',
  transcribeUnsupported:
    'Sesi metne çevirmek için cihazda konuşma tanıma (Google konuşma hizmetleri) olan Android 13 veya üstü gerekir.',
  transcribeLanguage:
    'Bu dil henüz telefonunda yok. Şimdi indiriliyor; birkaç dakika sonra tekrar dene (Wi-Fi işe yarar).',
  transcribeFailed: 'Bu sesli mesaj metne çevrilemedi.',
  alreadyInLanguage: 'Bu mesaj zaten senin dilinde.',
  translateUnsupported: "Çeviri için Ruzuvavi'nin Android'deki en son sürümü gerekir.",
  translateDownloadFailed:
    'Bu dilin sözlüğü indirilemedi. İnternetini kontrol edip tekrar dene ("En yüksek veri tasarrufu" açıkken Wi-Fi beklenir).',
  translateLanguage: 'Bu dil henüz çevrilemiyor.',
  translateFailed: 'Bu mesaj çevrilemedi.',
  aiSub: 'Asistanın · senin dilinde yanıt verir',
  aiNotice:
    "Ruzu AI yalnızca buraya yazdıklarını görür, sohbetlerini görmez. Ruzu AI ile yazışmaların uçtan uca şifreli değildir: yanıt almak için Anthropic'e (Claude) gönderilir. Önemli yanıtları kontrol et.",
  aiAsk: 'Ruzu AI asistanına sor…',
  aiClear: 'Bu konuşma temizlensin mi?',
  aiIdea1: 'Bir müşteriye ödemesini hatırlatan kibar bir mesaj yaz',
  aiIdea2: 'Fransızcaya çevir: "En yakın eczane nerede?"',
  aiIdea3: 'Bana basit bir ndolé tarifi ver',
  aiIdea4: 'Annem için doğum günü mesajı yaz',
  miniAppPhoneOnly: 'Mini uygulamalar yalnızca telefonunda açılır.',
  miniAppUnavailable: 'Bu mini uygulama kullanılamıyor.',
  aiSuggestReply: 'Yanıt öner',
  aiSuggestReplyHint: 'Ruzu AI en fazla 3 kısa taslak yazar. Sen göndermeden hiçbir şey gönderilmez.',
  aiSuggesting: 'Öneriler yazılıyor…',
  aiSuggestions: 'Önerilen yanıtlar: mesaj kutusuna koyup düzenlemek için birine dokun.',
  aiUseDraft: (text) => `Mesaj kutusuna koy: ${text}`,
  aiSuggestNote: 'Taslakları yapay zekâ yazdı: göndermeden önce kontrol et.',
  aiSuggestAgree: 'Yanıt öner',
};
