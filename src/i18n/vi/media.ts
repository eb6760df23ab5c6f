import type { media as English } from '../en/media';

export const media: typeof English = {
  mediaVideoTooBig: (mb) =>
    `Video này quá lớn để gửi, dù đã được thu nhỏ. Giới hạn là ${mb} MB: hãy thử một video ngắn hơn.`,
  mediaVideoTooLong: (seconds) =>
    `Video có thể dài tối đa ${seconds} giây. Hãy cắt video này trong ứng dụng thư viện, rồi gửi lại.`,
  mediaStatusVideoTooLong: (seconds) =>
    `Video trạng thái có thể dài tối đa ${seconds} giây. Hãy cắt video này trong ứng dụng thư viện, rồi đăng lại.`,
  mediaFileTooBig: (mb) => `Tệp này quá lớn để gửi. Giới hạn là ${mb} MB.`,
  mediaSkipped: (count) => `${count} mục bị bỏ lại; các mục khác đã sẵn sàng để gửi.`,
  mediaTab: 'Ảnh và video',
  docsTab: 'Tài liệu',
  linksTab: 'Liên kết',
  nothingShared: 'Chưa có gì được chia sẻ ở đây.',
  hdQuality: 'Chất lượng HD',
  crop: 'Cắt',
  rotate: 'Xoay',
  draw: 'Vẽ',
  addText: 'Thêm chữ',
  undo: 'Hoàn tác',
  addCaption: 'Thêm chú thích…',
  recordVideoMessage: 'Quay tin nhắn video',
  holdToRecordVideo:
    'Giữ để quay video tròn, thả ra để gửi. Trượt lên để khóa, sang trái để hủy. Nhấn một lần để quay về tin nhắn thoại.',
  switchToVoiceMessage: 'Chuyển sang tin nhắn thoại',
  sendVideoMessage: 'Gửi tin nhắn video',
  stopAndReview: 'Dừng và xem trước khi gửi',
  discardVideoMessage: 'Xóa tin nhắn video',
  lowStorage: 'Điện thoại này không còn đủ dung lượng trống. Hãy giải phóng bớt dung lượng và thử lại.',
  recordingInterrupted: 'Việc ghi đã dừng. Bạn vẫn có thể gửi hoặc xóa bản ghi.',
  cameraUnavailable: 'Không khởi động được camera. Hãy đóng các ứng dụng khác đang dùng camera và thử lại.',
};
