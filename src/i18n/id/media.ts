export const media = {
  mediaVideoTooBig: (mb: number) =>
    `Video ini terlalu besar untuk dikirim, meski sudah diperkecil. Batasnya ${mb} MB: coba video yang lebih pendek.`,
  mediaVideoTooLong: (seconds: number) =>
    `Video paling lama ${seconds} detik. Potong dulu di aplikasi galerimu, lalu kirim lagi.`,
  mediaStatusVideoTooLong: (seconds: number) =>
    `Video status paling lama ${seconds} detik. Potong dulu di aplikasi galerimu, lalu pasang lagi.`,
  mediaFileTooBig: (mb: number) => `File ini terlalu besar untuk dikirim. Batasnya ${mb} MB.`,
  mediaSkipped: (count: number) => `${count} item tidak disertakan; yang lain siap dikirim.`,
  mediaTab: 'Media',
  docsTab: 'Dokumen',
  linksTab: 'Tautan',
  nothingShared: 'Belum ada yang dibagikan di sini.',
  hdQuality: 'Kualitas HD',
  crop: 'Pangkas',
  rotate: 'Putar',
  draw: 'Gambar',
  addText: 'Tambah teks',
  undo: 'Urungkan',
  addCaption: 'Tambahkan keterangan…',
  recordVideoMessage: 'Rekam pesan video',
  holdToRecordVideo:
    'Tahan untuk merekam video bulat, lepas untuk mengirim. Geser ke atas untuk mengunci, ke kiri untuk membatalkan. Satu ketukan kembali ke pesan suara.',
  switchToVoiceMessage: 'Beralih ke pesan suara',
  sendVideoMessage: 'Kirim pesan video',
  stopAndReview: 'Berhenti dan tonton sebelum mengirim',
  discardVideoMessage: 'Hapus pesan video',
  lowStorage: 'Ruang kosong di ponsel ini tidak cukup. Kosongkan sebagian lalu coba lagi.',
  recordingInterrupted: 'Perekaman berhenti. Kamu masih bisa mengirim atau menghapusnya.',
  cameraUnavailable: 'Kamera tidak bisa dibuka. Tutup aplikasi lain yang memakainya lalu coba lagi.',
};
