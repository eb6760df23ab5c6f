export const tontines = {
  tnIntro:
    'Tontine (arisan) yang berjalan sendiri. Semua orang membayar pada tanggal jatuh tempo lewat Mobile Money, denda keterlambatan ditambahkan otomatis, dan uang setiap putaran langsung diterima anggota yang mendapat giliran. Tidak perlu bendahara.',
  tnNew: 'Buat tontine',
  tnJoinCode: 'Gabung dengan kode',
  tnEmpty: 'Kamu belum ikut tontine mana pun.',
  tnStForming: 'Menunggu anggota',
  tnStActive: 'Berjalan',
  tnStDone: 'Selesai',
  tnStCancelled: 'Dibatalkan',
  tnMembersOf: (members: number, max: number) => `${members} dari ${max} anggota`,
  tnPerRound: (amount: string) => `${amount} setiap putaran`,
  tnFreqWeekly: 'setiap minggu',
  tnFreqBiweekly: 'setiap 2 minggu',
  tnFreqMonthly: 'setiap bulan',
  tnOwe: (amount: string) => `Kamu harus membayar ${amount}`,
  tnReceiveOn: (date: string) => `Kamu menerima pada ${date}`,
  tnStartsOn: (date: string) => `Mulai ${date}`,
  tnCreateTitle: 'Tontine baru',
  tnName: 'Nama',
  tnNamePh: 'mis. Njangi des mamans',
  tnAmount: 'Iuran per anggota (FCFA)',
  tnFreq: 'Seberapa sering',
  tnStart: 'Putaran pertama',
  tnStartIn1h: 'Dalam 1 jam',
  tnStartTomorrow: 'Besok 9:00',
  tnStart3d: 'Dalam 3 hari',
  tnStart1w: 'Dalam 1 minggu',
  tnStart2w: 'Dalam 2 minggu',
  tnMax: 'Jumlah anggota (3 sampai 30)',
  tnOrder: 'Siapa yang menerima lebih dulu',
  tnOrderRandom: 'Diundi',
  tnOrderJoin: 'Urutan bergabung',
  tnFine: 'Denda keterlambatan',
  tnFineNone: 'Tidak ada',
  tnFineFixed: 'Jumlah tetap',
  tnFinePercent: 'Persen',
  tnFineValueFixed: 'Denda (FCFA)',
  tnFineValuePct: 'Denda (% dari iuran, 1 sampai 50)',
  tnGrace: 'Kelonggaran setelah jatuh tempo, dalam jam (0 sampai 168)',
  tnNote: 'Aturan atau catatan (opsional)',
  tnCreate: 'Buat tontine',
  tnPotInfo: (amount: string) =>
    `Grup yang penuh membayarkan ${amount} per putaran (penerima tidak membayar di putarannya sendiri).`,
  tnJoinTitle: 'Gabung ke tontine',
  tnCodeLabel: 'Kode undangan',
  tnFind: 'Cari',
  tnCodeNotFound: 'Tidak ada tontine dengan kode ini.',
  tnConsent: (amount: string, frequency: string) =>
    `Dengan bergabung, kamu setuju membayar ${amount} ${frequency} lewat Mobile Money. Ponselmu akan meminta PIN-mu setiap kali. Ruzuvavi tidak menyimpan uangmu: uangnya diterima anggota yang mendapat giliran.`,
  tnFineNoneLine: 'Tidak ada denda keterlambatan.',
  tnFineLine: (fine: string, hours: number) => `Iuran yang terlambat lebih dari ${hours} jam dikenai denda ${fine}.`,
  tnJoinBtn: 'Gabung ke tontine ini',
  tnAlready: 'Kamu sudah ikut tontine ini.',
  tnOpen: 'Buka',
  tnErrNoWallet: 'Tambahkan dulu nomor Mobile Money-mu di Dompet.',
  tnErrFull: 'Tontine ini sudah penuh.',
  tnErrStarted: 'Tontine ini sudah dimulai.',
  tnErrGeneric: 'Terjadi kesalahan. Periksa koneksimu lalu coba lagi.',
  tnPot: 'Dana putaran ini',
  tnRoundOf: (round: number, total: number) => `Putaran ${round} dari ${total}`,
  tnReceiver: (name: string) => `Giliran ${name} menerima`,
  tnYouReceive: 'Giliranmu menerima di putaran ini',
  tnYourDues: 'Iuranmu',
  tnNoDues: 'Tidak ada yang perlu dibayar sekarang.',
  tnPayNow: (amount: string) => `Bayar ${amount} sekarang`,
  tnPayAuto: 'Ponselmu juga otomatis meminta PIN pada tanggal jatuh tempo.',
  tnPaying: 'Menunggu PIN di ponselmu…',
  tnPaidOk: 'Dibayar',
  tnPending: 'Belum dibayar',
  tnLateTag: 'Terlambat',
  tnMissed: 'Terlewat',
  tnDueBy: (date: string) => `Jatuh tempo ${date}`,
  tnFineTag: (amount: string) => `+ denda ${amount}`,
  tnMembersTitle: 'Anggota',
  tnRoundsTitle: 'Putaran',
  tnActivity: 'Aktivitas',
  tnInvite: 'Kode undangan',
  tnShare: 'Bagikan undangan',
  tnShareText: (tontine: string, code: string) =>
    `Gabung ke tontine saya "${tontine}" di Ruzuvavi dengan kode ini: ${code}`,
  tnChat: 'Obrolan grup',
  tnStartNow: 'Mulai sekarang',
  tnStartNowAsk: 'Mulai tontine sekarang? Urutan penerima akan diundi dan setelah itu tidak ada yang bisa bergabung.',
  tnCancelT: 'Batalkan tontine ini',
  tnCancelAsk: 'Batalkan tontine ini? Belum ada yang dibayar.',
  tnLeave: 'Keluar',
  tnLeaveAsk: 'Keluar dari tontine ini?',
  tnRemove: 'Keluarkan',
  tnAutoStart: (date: string) => `Tontine dimulai sendiri pada ${date} jika minimal 3 anggota sudah bergabung.`,
  tnTest:
    'MODE UJI: tidak ada uang sungguhan yang berpindah. Anggota mengetuk "Bayar sekarang" untuk menyimulasikan iurannya.',
  tnHowTitle: 'Cara kerjanya',
  tnHow:
    '• Pada setiap tanggal jatuh tempo, semua anggota kecuali penerima wajib membayar iuran.\n• Ponselmu otomatis meminta PIN Mobile Money. Kamu juga bisa mengetuk Bayar sekarang.\n• Terlambat melewati masa kelonggaran: denda ditambahkan. Masih belum dibayar 48 jam kemudian: iuran tetap harus dibayar dan dihitung sebagai iuran terlewat.\n• Uang ditahan dengan aman, lalu langsung diberikan kepada penerima setelah putaran lengkap. Penerima yang masih punya iuran belum dibayar harus menunggu sampai ia membayarnya.\n• Tidak ada yang bisa mencairkan lebih awal, bahkan pembuatnya. Semuanya dicatat di daftar aktivitas.',
  tnStrikes: 'terlewat',
  tnEvent: (kind: string, name: string, round: number | undefined, amount: string) => {
    switch (kind) {
      case 'created':
        return 'Tontine dibuat';
      case 'joined':
        return `${name} bergabung`;
      case 'left':
        return `${name} keluar`;
      case 'removed':
        return `${name} dikeluarkan`;
      case 'started':
        return 'Dimulai: urutan penerima sudah diundi';
      case 'round_open':
        return `Putaran ${round} dibuka, giliran ${name} menerima`;
      case 'paid':
        return `${name} membayar`;
      case 'fined':
        return `${name} dikenai denda keterlambatan ${amount}`;
      case 'round_closed':
        return `Putaran ${round} ditutup`;
      case 'paid_out':
        return `${name} menerima ${amount}`;
      case 'finished':
        return 'Tontine selesai';
      case 'cancelled':
        return 'Tontine dibatalkan';
      case 'attempt_failed':
        return `${name}: pembayaran tidak berhasil, akan diminta lagi`;
      case 'refunded':
        return `${name}: pembayaran dikembalikan, akan diminta lagi`;
      case 'returned':
        return `${name}: pembayaran dikembalikan`;
      case 'share':
        return `${name} memilih bagiannya`;
      case 'rules':
        return 'Pembuat mengubah aturan';
      case 'meeting_fine':
        return `${name}: denda pertemuan ${amount}`;
      default:
        return kind;
    }
  },
  tnHandsTitle: 'Slot tambahan dan kelipatan',
  tnHandsHint:
    'Satu slot = satu giliran: satu orang bisa mengambil 2 atau 3 slot, membayar untuk setiap slot, dan menerima terpisah untuk setiap slot. Kelipatan = membayar 2×, 3×… dan menerima 2×, 3× dalam SATU giliran. Semua orang selalu menerima kembali persis sebanyak yang dibayarnya.',
  tnMaxHands: 'Slot yang diizinkan per orang (1 = normal)',
  tnMaxMult: 'Kelipatan yang diizinkan (1 = normal)',
  tnFineAbsent: 'Denda tidak hadir di pertemuan tatap muka (FCFA, 0 = tidak ada)',
  tnFineLateMeet: 'Denda terlambat datang ke pertemuan tatap muka (FCFA, 0 = tidak ada)',
  tnMeetNote:
    'Kamu (pembuat) menandai siapa yang datang, terlambat, dan tidak hadir. Dendanya diberikan kepada anggota yang menerima di putaran itu.',
  tnTooLarge:
    'Terlalu besar: iuran × kelipatan terbesar × kelipatan terbesar × slot harus di bawah 650.000 FCFA. Kurangi salah satunya.',
  tnYourShare: 'Bagianmu',
  tnHandsLabel: 'Slot',
  tnMultLabel: 'Kelipatan',
  tnShareLine: (hands: number, multiple: number) =>
    `${hands} slot × ${multiple}: kamu menerima ${hands} kali, dan yang kamu bayar dan terima ${multiple} kali lebih besar.`,
  tnMyShare: 'Bagian saya',
  tnSaveShare: 'Simpan bagian saya',
  tnRulesTitle: 'Aturan',
  tnEditRules: 'Ubah denda dan masa kelonggaran',
  tnRulesNote: 'Perubahan hanya berlaku untuk yang berikutnya. Semua orang diberi tahu.',
  tnSave: 'Simpan',
  tnMeetTitle: 'Pertemuan tatap muka',
  tnMeetHint: 'Pilih putarannya, lalu tandai setiap anggota.',
  tnMeetRound: (round: number) => `Putaran ${round}`,
  tnPresent: 'Hadir',
  tnLateMeet: 'Terlambat',
  tnAbsent: 'Tidak hadir',
  tnAskPay: 'Minta seseorang membayar',
  tnSponsorShareText: (tontine: string, code: string) =>
    `Tolong bayarkan iuran saya untuk tontine "${tontine}": di Ruzuvavi, Dompet › Tontine › Bayarkan iuran anggota, kode ${code}`,
  tnPaidBy: (name: string) => `Dibayar oleh ${name}`,
  tnFineKindAbsent: 'Denda tidak hadir',
  tnFineKindLate: 'Denda terlambat',
  tnShareTag: (hands: number, multiple: number) =>
    [hands > 1 && `${hands} slot`, multiple > 1 && `×${multiple}`].filter(Boolean).join(' '),
  tnMeetFineLine: (absent: string, late: string) => `Denda pertemuan: tidak hadir ${absent}, terlambat ${late}.`,
  tnHandsLine: (hands: number, multiple: number) =>
    `Paling banyak ${hands} slot per orang, kelipatan sampai ×${multiple}.`,
  tnSponsorEntry: 'Bayarkan iuran anggota',
  tnSponsorTitle: 'Bayarkan iuran anggota',
  tnSponsorHint:
    'Masukkan kode yang dikirim anggota itu. Kamu tidak perlu ikut tontine itu. Mobile Money-mu akan meminta PIN.',
  tnSponsorMember: (name: string) => `Untuk ${name}`,
  tnSponsorPayBtn: (amount: string) => `Bayar ${amount}`,
  tnSponsorDone: 'Terima kasih! Anggota itu sudah diberi tahu bahwa kamu membayar.',
  tnSponsorPaid: 'Yang ini sudah dibayar.',
  tnErrShare: 'Bagian ini tidak diizinkan di tontine ini, atau slot tontine ini terlalu banyak (paling banyak 60).',
  tnErrTooLarge: 'Terlalu besar: kurangi iuran, slot, atau kelipatannya.',
  tnErrSponsor: 'Kamu tidak bisa membayar ini (sudah dibayar, sedang diproses, atau kamu penerimanya).',
  tnErrDueChanged: 'Jumlahnya berubah. Periksa jumlah yang baru sebelum membayar.',
};
