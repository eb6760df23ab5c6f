import type { tontines as English } from '../en/tontines';

export const tontines: typeof English = {
  tnIntro:
    'Một tontine (njangi) tự vận hành. Mọi người đóng tiền qua Mobile Money vào ngày đến hạn, tiền phạt trễ hạn được tự động thêm vào, và tiền của mỗi vòng đi thẳng đến thành viên tới lượt. Không cần thủ quỹ.',
  tnNew: 'Tạo tontine',
  tnJoinCode: 'Tham gia bằng mã',
  tnEmpty: 'Bạn chưa tham gia tontine nào.',
  tnStForming: 'Đang chờ thành viên',
  tnStActive: 'Đang chạy',
  tnStDone: 'Đã kết thúc',
  tnStCancelled: 'Đã bị hủy',
  tnMembersOf: (members, max) => `${members}/${max} thành viên`,
  tnPerRound: (amount) => `${amount} mỗi vòng`,
  tnFreqWeekly: 'mỗi tuần',
  tnFreqBiweekly: '2 tuần một lần',
  tnFreqMonthly: 'mỗi tháng',
  tnOwe: (amount) => `Bạn còn nợ ${amount}`,
  tnReceiveOn: (date) => `Bạn nhận tiền vào ${date}`,
  tnStartsOn: (date) => `Bắt đầu ${date}`,
  tnCreateTitle: 'Hụi mới',
  tnName: 'Tên',
  tnNamePh: 'ví dụ: Njangi des mamans',
  tnAmount: 'Số tiền đóng mỗi thành viên (FCFA)',
  tnFreq: 'Bao lâu một lần',
  tnStart: 'Vòng đầu tiên',
  tnStartIn1h: 'Sau 1 giờ',
  tnStartTomorrow: 'Ngày mai 9:00',
  tnStart3d: 'Sau 3 ngày',
  tnStart1w: 'Sau 1 tuần',
  tnStart2w: 'Sau 2 tuần',
  tnMax: 'Số thành viên (từ 3 đến 30)',
  tnOrder: 'Ai nhận trước',
  tnOrderRandom: 'Bốc thăm ngẫu nhiên',
  tnOrderJoin: 'Theo thứ tự tham gia',
  tnFine: 'Phạt trễ hạn',
  tnFineNone: 'Không có',
  tnFineFixed: 'Số tiền cố định',
  tnFinePercent: 'Phần trăm',
  tnFineValueFixed: 'Tiền phạt (FCFA)',
  tnFineValuePct: 'Tiền phạt (% của khoản đóng, từ 1 đến 50)',
  tnGrace: 'Số giờ được phép sau ngày đến hạn (từ 0 đến 168)',
  tnNote: 'Quy tắc hoặc ghi chú (không bắt buộc)',
  tnCreate: 'Tạo tontine',
  tnPotInfo: (amount) => `Khi đủ người, mỗi vòng trả ra ${amount} (người nhận không đóng cho vòng của mình).`,
  tnJoinTitle: 'Tham gia tontine',
  tnCodeLabel: 'Mã mời',
  tnFind: 'Tìm',
  tnCodeNotFound: 'Không có tontine nào với mã này.',
  tnConsent: (amount, frequency) =>
    `Khi tham gia, bạn đồng ý đóng ${amount} ${frequency} qua Mobile Money. Mỗi lần điện thoại sẽ hỏi mã PIN của bạn. Ruzuvavi không giữ tiền của bạn: tiền đến với thành viên tới lượt.`,
  tnFineNoneLine: 'Không có phạt trễ hạn.',
  tnFineLine: (fine, hours) => `Khoản đóng trễ quá ${hours} giờ bị phạt ${fine}.`,
  tnJoinBtn: 'Tham gia tontine này',
  tnAlready: 'Bạn đã ở trong tontine này.',
  tnOpen: 'Mở',
  tnErrNoWallet: 'Hãy thêm số Mobile Money của bạn trong Ví trước.',
  tnErrFull: 'Tontine này đã đủ người.',
  tnErrStarted: 'Tontine này đã bắt đầu.',
  tnErrGeneric: 'Đã xảy ra lỗi. Hãy kiểm tra kết nối và thử lại.',
  tnPot: 'Tổng tiền vòng này',
  tnRoundOf: (round, total) => `Vòng ${round}/${total}`,
  tnReceiver: (name) => `${name} nhận tiền`,
  tnYouReceive: 'Bạn nhận tiền vòng này',
  tnYourDues: 'Khoản đóng của bạn',
  tnNoDues: 'Hiện không có gì phải đóng.',
  tnPayNow: (amount) => `Đóng ngay ${amount}`,
  tnPayAuto: 'Điện thoại của bạn cũng tự động được hỏi mã PIN vào ngày đến hạn.',
  tnPaying: 'Đang chờ bạn nhập mã PIN trên điện thoại…',
  tnPaidOk: 'Đã đóng',
  tnPending: 'Chưa đóng',
  tnLateTag: 'Trễ hạn',
  tnMissed: 'Bỏ lỡ',
  tnDueBy: (date) => `Đến hạn ${date}`,
  tnFineTag: (amount) => `+ tiền phạt ${amount}`,
  tnMembersTitle: 'Thành viên',
  tnRoundsTitle: 'Các vòng',
  tnActivity: 'Hoạt động',
  tnInvite: 'Mã mời',
  tnShare: 'Chia sẻ lời mời',
  tnShareText: (tontine, code) => `Hãy tham gia tontine "${tontine}" của tôi trên Ruzuvavi bằng mã này: ${code}`,
  tnChat: 'Trò chuyện nhóm',
  tnStartNow: 'Bắt đầu ngay',
  tnStartNowAsk: 'Bắt đầu tontine ngay? Thứ tự nhận tiền được bốc thăm và sau đó không ai tham gia được nữa.',
  tnCancelT: 'Hủy tontine này',
  tnCancelAsk: 'Hủy tontine này? Chưa có khoản nào được đóng.',
  tnLeave: 'Rời',
  tnLeaveAsk: 'Rời tontine này?',
  tnRemove: 'Xóa',
  tnAutoStart: (date) => `Tontine tự bắt đầu vào ${date} nếu có ít nhất 3 thành viên tham gia.`,
  tnTest: 'CHẾ ĐỘ THỬ: không có tiền thật nào được chuyển. Thành viên nhấn "Đóng ngay" để giả lập khoản đóng của mình.',
  tnHowTitle: 'Cách hoạt động',
  tnHow:
    '• Vào mỗi ngày đến hạn, mọi thành viên trừ người nhận phải nộp khoản đóng của mình.\n• Điện thoại của bạn tự động được hỏi mã PIN Mobile Money. Bạn cũng có thể nhấn Đóng ngay.\n• Trễ quá thời gian cho phép: tiền phạt được thêm vào. Sau 48 giờ nữa vẫn chưa đóng: khoản đó vẫn phải trả và bị tính là một lần bỏ lỡ.\n• Tiền được giữ an toàn, rồi đi thẳng đến người nhận khi vòng đã đủ. Người nhận còn khoản chưa đóng của mình phải chờ đến khi đóng xong.\n• Không ai có thể cho rút tiền sớm, kể cả người tạo. Mọi việc được ghi trong danh sách hoạt động.',
  tnStrikes: 'lần bỏ lỡ',
  tnEvent: (kind, name, round, amount) => {
    switch (kind) {
      case 'created':
        return 'Đã tạo tontine';
      case 'joined':
        return `${name} đã tham gia`;
      case 'left':
        return `${name} đã rời đi`;
      case 'removed':
        return `${name} đã bị xóa khỏi danh sách`;
      case 'started':
        return 'Đã bắt đầu: thứ tự nhận tiền đã được bốc thăm';
      case 'round_open':
        return `Vòng ${round} đã mở, ${name} nhận tiền`;
      case 'paid':
        return `${name} đã đóng tiền`;
      case 'fined':
        return `${name} bị phạt trễ hạn ${amount}`;
      case 'round_closed':
        return `Vòng ${round} đã kết thúc`;
      case 'paid_out':
        return `${name} đã nhận ${amount}`;
      case 'finished':
        return 'Tontine đã kết thúc';
      case 'cancelled':
        return 'Tontine đã bị hủy';
      case 'attempt_failed':
        return `${name}: thanh toán không thành công, sẽ được yêu cầu lại`;
      case 'refunded':
        return `${name}: thanh toán đã được hoàn lại, sẽ được yêu cầu lại`;
      case 'returned':
        return `${name}: thanh toán đã được hoàn lại`;
      case 'share':
        return `${name} đã chọn phần của mình`;
      case 'rules':
        return 'Người tạo đã đổi quy tắc';
      case 'meeting_fine':
        return `${name}: phạt buổi họp ${amount}`;
      default:
        return kind;
    }
  },
  tnHandsTitle: 'Suất thêm và bội số',
  tnHandsHint:
    'Một suất = thêm một lượt: một người có thể lấy 2 hoặc 3 suất, đóng cho từng suất và được nhận riêng cho từng suất. Một bội số = đóng gấp 2 lần, gấp 3 lần… và nhận gấp 2 lần, gấp 3 lần… trong MỘT lượt. Mọi người luôn nhận lại đúng số tiền đã đóng.',
  tnMaxHands: 'Số suất cho phép mỗi người (1 = bình thường)',
  tnMaxMult: 'Bội số cho phép (1 = bình thường)',
  tnFineAbsent: 'Phạt vắng mặt trong buổi họp trực tiếp (FCFA, 0 = không có)',
  tnFineLateMeet: 'Phạt đến muộn trong buổi họp trực tiếp (FCFA, 0 = không có)',
  tnMeetNote:
    'Bạn (người tạo) đánh dấu ai đã đến, ai đến muộn và ai vắng mặt. Tiền phạt thuộc về thành viên nhận tiền vòng đó.',
  tnTooLarge:
    'Quá lớn: số tiền đóng × bội số lớn nhất × bội số lớn nhất × số suất phải dưới 650.000 FCFA. Hãy giảm một trong các số này.',
  tnYourShare: 'Phần của bạn',
  tnHandsLabel: 'Suất',
  tnMultLabel: 'Bội số',
  tnShareLine: (hands, multiple) =>
    `${hands} suất × ${multiple}: bạn nhận ${hands} lần, và số tiền bạn đóng và nhận lớn gấp ${multiple} lần.`,
  tnMyShare: 'Phần của tôi',
  tnSaveShare: 'Lưu phần của tôi',
  tnRulesTitle: 'Quy tắc',
  tnEditRules: 'Đổi tiền phạt và thời gian cho phép',
  tnRulesNote: 'Thay đổi chỉ áp dụng cho những gì diễn ra sau đó. Mọi người đều được báo.',
  tnSave: 'Lưu',
  tnMeetTitle: 'Buổi họp trực tiếp',
  tnMeetHint: 'Chọn vòng, rồi đánh dấu từng thành viên.',
  tnMeetRound: (round) => `Vòng ${round}`,
  tnPresent: 'Có mặt',
  tnLateMeet: 'Đến muộn',
  tnAbsent: 'Vắng mặt',
  tnAskPay: 'Nhờ người khác đóng',
  tnSponsorShareText: (tontine, code) =>
    `Nhờ bạn trả giúp khoản đóng của tôi cho tontine "${tontine}": trong Ruzuvavi, Ví › Hụi › Đóng thay thành viên, mã ${code}`,
  tnPaidBy: (name) => `Do ${name} đóng`,
  tnFineKindAbsent: 'Phạt vắng mặt',
  tnFineKindLate: 'Phạt đến muộn',
  tnShareTag: (hands, multiple) =>
    [hands > 1 && `${hands} suất`, multiple > 1 && `×${multiple}`].filter(Boolean).join(' '),
  tnMeetFineLine: (absent, late) => `Phạt buổi họp: vắng mặt ${absent}, đến muộn ${late}.`,
  tnHandsLine: (hands, multiple) => `Tối đa ${hands} suất mỗi người, bội số tối đa ×${multiple}.`,
  tnSponsorEntry: 'Đóng thay thành viên',
  tnSponsorTitle: 'Đóng thay thành viên',
  tnSponsorHint:
    'Nhập mã mà thành viên đã gửi cho bạn. Bạn không cần ở trong tontine. Mobile Money của bạn sẽ hỏi mã PIN.',
  tnSponsorMember: (name) => `Cho ${name}`,
  tnSponsorPayBtn: (amount) => `Đóng ${amount}`,
  tnSponsorDone: 'Cảm ơn bạn! Thành viên đã được báo là bạn đã đóng.',
  tnSponsorPaid: 'Khoản này đã được đóng.',
  tnErrShare: 'Phần này không được phép trong tontine này, hoặc tontine có quá nhiều suất (tối đa 60).',
  tnErrTooLarge: 'Quá lớn: hãy giảm số tiền đóng, số suất hoặc bội số.',
  tnErrSponsor: 'Bạn không đóng được khoản này (đã đóng, đang xử lý, hoặc bạn là người nhận).',
  tnErrDueChanged: 'Số tiền đã thay đổi. Hãy xem số tiền mới trước khi đóng.',
};
