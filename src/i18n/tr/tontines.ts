import type { tontines as English } from '../en/tontines';

export const tontines: typeof English = {
  tnIntro:
    'Kendi kendine yürüyen bir tontin (njangi), yani para günü. Herkes ödeme gününde Mobile Money ile öder, gecikme cezaları otomatik eklenir ve her turun parası doğrudan sırası gelen üyeye gider. Sayman gerekmez.',
  tnNew: 'Tontin oluştur',
  tnJoinCode: 'Kodla katıl',
  tnEmpty: 'Henüz hiçbir tontinde değilsin.',
  tnStForming: 'Üyeler bekleniyor',
  tnStActive: 'Sürüyor',
  tnStDone: 'Bitti',
  tnStCancelled: 'İptal edildi',
  tnMembersOf: (members, max) => `${members}/${max} üye`,
  tnPerRound: (amount) => `Her tur ${amount}`,
  tnFreqWeekly: 'her hafta',
  tnFreqBiweekly: '2 haftada bir',
  tnFreqMonthly: 'her ay',
  tnOwe: (amount) => `Borcun: ${amount}`,
  tnReceiveOn: (date) => `Parayı alacağın tarih: ${date}`,
  tnStartsOn: (date) => `Başlangıç: ${date}`,
  tnCreateTitle: 'Yeni tontin',
  tnName: 'Ad',
  tnNamePh: 'örn. Njangi des mamans',
  tnAmount: 'Üye başına katkı payı (FCFA)',
  tnFreq: 'Ne sıklıkta',
  tnStart: 'İlk tur',
  tnStartIn1h: '1 saat sonra',
  tnStartTomorrow: 'Yarın 09:00',
  tnStart3d: '3 gün sonra',
  tnStart1w: '1 hafta sonra',
  tnStart2w: '2 hafta sonra',
  tnMax: 'Üye sayısı (3 ile 30 arası)',
  tnOrder: 'Parayı ilk kim alır',
  tnOrderRandom: 'Kura',
  tnOrderJoin: 'Katılma sırası',
  tnFine: 'Gecikme cezası',
  tnFineNone: 'Yok',
  tnFineFixed: 'Sabit tutar',
  tnFinePercent: 'Yüzde',
  tnFineValueFixed: 'Ceza (FCFA)',
  tnFineValuePct: 'Ceza (katkı payının %, 1 ile 50 arası)',
  tnGrace: 'Ödeme gününden sonra tanınan saat (0 ile 168 arası)',
  tnNote: 'Kurallar veya not (isteğe bağlı)',
  tnCreate: 'Tontini oluştur',
  tnPotInfo: (amount) => `Grup dolduğunda her turda ${amount} dağıtılır (parayı alan kendi turunu ödemez).`,
  tnJoinTitle: 'Bir tontine katıl',
  tnCodeLabel: 'Davet kodu',
  tnFind: 'Bul',
  tnCodeNotFound: 'Bu kodla tontin yok.',
  tnConsent: (amount, frequency) =>
    `Katılarak ${frequency} ${amount} tutarını Mobile Money ile ödemeyi kabul edersin. Telefonun her seferinde PIN'ini sorar. Ruzuvavi paranı tutmaz: para sırası gelen üyeye gider.`,
  tnFineNoneLine: 'Gecikme cezası yok.',
  tnFineLine: (fine, hours) => `${hours} saatten fazla geciken katkı payına ceza uygulanır: ${fine}.`,
  tnJoinBtn: 'Bu tontine katıl',
  tnAlready: 'Zaten bu tontindesin.',
  tnOpen: 'Aç',
  tnErrNoWallet: "Önce Cüzdan'da Mobile Money numaranı ekle.",
  tnErrFull: 'Bu tontin dolu.',
  tnErrStarted: 'Bu tontin çoktan başladı.',
  tnErrGeneric: 'Bir şey ters gitti. Bağlantını kontrol edip tekrar dene.',
  tnPot: 'Bu turun parası',
  tnRoundOf: (round, total) => `Tur ${round}/${total}`,
  tnReceiver: (name) => `Parayı alan: ${name}`,
  tnYouReceive: 'Bu turda parayı sen alırsın',
  tnYourDues: 'Katkı payların',
  tnNoDues: 'Şu anda ödenecek bir şey yok.',
  tnPayNow: (amount) => `${amount} şimdi öde`,
  tnPayAuto: 'Ödeme gününde PIN telefonunda otomatik olarak da sorulur.',
  tnPaying: 'Telefonunda PIN bekleniyor…',
  tnPaidOk: 'Ödendi',
  tnPending: 'Ödenecek',
  tnLateTag: 'Gecikti',
  tnMissed: 'Kaçırıldı',
  tnDueBy: (date) => `Son ödeme: ${date}`,
  tnFineTag: (amount) => `+ ceza ${amount}`,
  tnMembersTitle: 'Üyeler',
  tnRoundsTitle: 'Turlar',
  tnActivity: 'Hareketler',
  tnInvite: 'Davet kodu',
  tnShare: 'Daveti paylaş',
  tnShareText: (tontine, code) => `Ruzuvavi'de "${tontine}" tontinime şu kodla katıl: ${code}`,
  tnChat: 'Grup sohbeti',
  tnStartNow: 'Şimdi başlat',
  tnStartNowAsk: 'Tontin şimdi başlatılsın mı? Parayı alma sırası kurayla belirlenir ve ondan sonra kimse katılamaz.',
  tnCancelT: 'Bu tontini iptal et',
  tnCancelAsk: 'Bu tontin iptal edilsin mi? Henüz hiçbir şey ödenmedi.',
  tnLeave: 'Ayrıl',
  tnLeaveAsk: 'Bu tontinden ayrılmak istiyor musun?',
  tnRemove: 'Çıkar',
  tnAutoStart: (date) => `En az 3 üye katıldıysa ${date} tarihinde kendiliğinden başlar.`,
  tnTest: 'TEST MODU: gerçek para hareket etmez. Üyeler katkı payını denemek için "Şimdi öde"ye dokunur.',
  tnHowTitle: 'Nasıl çalışır',
  tnHow:
    "• Her ödeme gününde, parayı alan dışındaki her üye katkı payını borçlanır.\n• Mobile Money PIN'in telefonunda otomatik olarak sorulur. Şimdi öde'ye de dokunabilirsin.\n• Ek sürenin ardından gecikme: ceza eklenir. 48 saat sonra hâlâ ödenmemişse: borç kalır ve kaçırılmış katkı payı sayılır.\n• Para güvende tutulur, tur tamamlanınca doğrudan sırası gelen üyeye gider. Kendi ödenmemiş katkı payları olan üye, onları ödeyene kadar bekler.\n• Parayı kimse erken dağıtamaz, kurucu bile. Her şey hareketler listesine yazılır.",
  tnStrikes: 'kaçırıldı',
  tnEvent: (kind, name, round, amount) => {
    switch (kind) {
      case 'created':
        return 'Tontin oluşturuldu';
      case 'joined':
        return `${name} katıldı`;
      case 'left':
        return `${name} ayrıldı`;
      case 'removed':
        return `${name} çıkarıldı`;
      case 'started':
        return 'Başladı: parayı alma sırası kurayla belirlendi';
      case 'round_open':
        return `Tur ${round} açıldı, parayı alan: ${name}`;
      case 'paid':
        return `${name} ödedi`;
      case 'fined':
        return `${name} gecikme cezası aldı: ${amount}`;
      case 'round_closed':
        return `Tur ${round} kapandı`;
      case 'paid_out':
        return `${name} parayı aldı: ${amount}`;
      case 'finished':
        return 'Tontin bitti';
      case 'cancelled':
        return 'Tontin iptal edildi';
      case 'attempt_failed':
        return `${name}: ödeme gerçekleşmedi, yeniden istenecek`;
      case 'refunded':
        return `${name}: ödeme iade edildi, yeniden istenecek`;
      case 'returned':
        return `${name}: ödeme iade edildi`;
      case 'share':
        return `${name} bir pay seçti`;
      case 'rules':
        return 'Kurucu kuralları değiştirdi';
      case 'meeting_fine':
        return `${name}: toplantı cezası ${amount}`;
      default:
        return kind;
    }
  },
  tnHandsTitle: 'Ek hisseler ve katlar',
  tnHandsHint:
    'Bir hisse = bir sıra daha: bir kişi 2 veya 3 hisse alabilir, her biri için öder ve her biri için parayı ayrı ayrı alır. Kat = BİR sırada 2×, 3× ödemek ve 2×, 3× almak. Herkes her zaman tam olarak ödediğini geri alır.',
  tnMaxHands: 'Kişi başına izin verilen hisse (1 = normal)',
  tnMaxMult: 'İzin verilen kat (1 = normal)',
  tnFineAbsent: 'Yüz yüze toplantıya gelmeme cezası (FCFA, 0 = yok)',
  tnFineLateMeet: 'Yüz yüze toplantıya geç kalma cezası (FCFA, 0 = yok)',
  tnMeetNote:
    'Kimin geldiğini, kimin geç kaldığını ve kimin gelmediğini sen (kurucu) işaretlersin. Ceza, o turda parayı alan üyeye gider.',
  tnTooLarge:
    "Çok büyük: katkı payı × en büyük kat × en büyük kat × hisse 650.000 FCFA'nın altında kalmalı. Birini düşür.",
  tnYourShare: 'Payınız',
  tnHandsLabel: 'Hisseler',
  tnMultLabel: 'Kat',
  tnShareLine: (hands, multiple) =>
    `${hands} hisse × ${multiple}: parayı ${hands} kez alırsın, ödediğin ve aldığın tutar ${multiple} katıdır.`,
  tnMyShare: 'Payım',
  tnSaveShare: 'Payımı kaydet',
  tnRulesTitle: 'Kurallar',
  tnEditRules: 'Cezaları ve ek süreyi değiştir',
  tnRulesNote: 'Değişiklik yalnızca bundan sonrası için geçerlidir. Herkese haber verilir.',
  tnSave: 'Kaydet',
  tnMeetTitle: 'Yüz yüze toplantı',
  tnMeetHint: 'Turu seç, sonra her üyeyi işaretle.',
  tnMeetRound: (round) => `Tur ${round}`,
  tnPresent: 'Geldi',
  tnLateMeet: 'Geç kaldı',
  tnAbsent: 'Gelmedi',
  tnAskPay: 'Birinden ödemesini iste',
  tnSponsorShareText: (tontine, code) =>
    `Lütfen "${tontine}" tontini için katkı payımı öde: Ruzuvavi'de Cüzdan › Tontinler › Bir üye için öde, kod ${code}`,
  tnPaidBy: (name) => `Ödeyen: ${name}`,
  tnFineKindAbsent: 'Gelmeme cezası',
  tnFineKindLate: 'Geç kalma cezası',
  tnShareTag: (hands, multiple) =>
    [hands > 1 && `${hands} hisse`, multiple > 1 && `×${multiple}`].filter(Boolean).join(' '),
  tnMeetFineLine: (absent, late) => `Toplantı cezaları: gelmeme ${absent}, geç kalma ${late}.`,
  tnHandsLine: (hands, multiple) => `Kişi başına en fazla ${hands} hisse, kat en fazla ×${multiple}.`,
  tnSponsorEntry: 'Bir üye için öde',
  tnSponsorTitle: 'Bir üye için öde',
  tnSponsorHint: "Üyenin sana gönderdiği kodu gir. Tontinde olman gerekmez. Mobile Money PIN'ini soracak.",
  tnSponsorMember: (name) => `${name} için`,
  tnSponsorPayBtn: (amount) => `${amount} öde`,
  tnSponsorDone: 'Teşekkürler! Ödediğin üyeye bildirildi.',
  tnSponsorPaid: 'Bu zaten ödendi.',
  tnErrShare: 'Bu tontinde bu paya izin verilmiyor veya tontinde çok fazla hisse var (en fazla 60).',
  tnErrTooLarge: 'Çok büyük: katkı payını, hisseleri veya katı düşür.',
  tnErrSponsor: 'Bunu sen ödeyemezsin (zaten ödendi, ödeniyor veya parayı alan sensin).',
  tnErrDueChanged: 'Tutar değişti. Ödemeden önce yeni tutarı kontrol et.',
};
