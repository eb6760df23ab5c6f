export const assistant = {
  transcriptEmpty: '(tidak ada kata yang terdengar)',
  transcribeUnsupported:
    'Mengubah suara menjadi teks memerlukan Android 13 atau lebih baru dengan pengenalan ucapan di perangkat (layanan ucapan Google).',
  transcribeLanguage:
    'Bahasa ini belum ada di ponselmu. Sekarang sedang diunduh — coba lagi beberapa menit lagi (lebih cepat dengan Wi-Fi).',
  transcribeFailed: 'Pesan suara ini tidak bisa diubah menjadi teks.',
  alreadyInLanguage: 'Pesan ini sudah dalam bahasamu.',
  translateUnsupported: 'Menerjemahkan memerlukan versi terbaru Ruzuvavi di Android.',
  translateDownloadFailed:
    'Kamus untuk bahasa ini tidak bisa diunduh. Periksa internetmu (jika "Hemat data maksimal" aktif, unduhan menunggu Wi-Fi) lalu coba lagi.',
  translateLanguage: 'Bahasa ini belum bisa diterjemahkan.',
  translateFailed: 'Pesan ini tidak bisa diterjemahkan.',
  aiSub: 'Asistenmu · menjawab dalam bahasamu',
  aiNotice:
    'Ruzu AI hanya melihat yang kamu ketik di sini — bukan obrolanmu. Pesan ke Ruzu AI tidak terenkripsi end-to-end: pesan dikirim ke Anthropic (Claude) untuk mendapat jawaban. Periksa lagi jawaban yang penting.',
  aiAsk: 'Tanya Ruzu AI…',
  aiClear: 'Bersihkan percakapan ini?',
  aiIdea1: 'Tulis pesan sopan untuk mengingatkan pelanggan agar membayar saya',
  aiIdea2: 'Terjemahkan ke bahasa Prancis: "Di mana apotek terdekat?"',
  aiIdea3: 'Beri saya resep ndolé yang sederhana',
  aiIdea4: 'Tulis ucapan ulang tahun untuk ibu saya',
  miniAppPhoneOnly: 'Aplikasi mini hanya bisa dibuka di ponselmu.',
  miniAppUnavailable: 'Aplikasi mini ini tidak tersedia.',
  aiSuggestReply: 'Sarankan balasan',
  aiSuggestReplyHint: 'Ruzu AI menulis hingga 3 draf singkat. Tidak ada yang terkirim sampai kamu mengirimnya.',
  aiSuggesting: 'Menulis saran…',
  aiSuggestions: 'Saran balasan: ketuk salah satu untuk memasukkannya ke kotak pesan lalu edit.',
  aiUseDraft: (text: string) => `Masukkan ke kotak pesan: ${text}`,
  aiSuggestNote: 'Draf buatan AI: periksa sebelum mengirim.',
  aiSuggestAgree: 'Sarankan balasan',
};
