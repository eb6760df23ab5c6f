import type { tontines as English } from '../en/tontines';

export const tontines: typeof English = {
  tnIntro:
    '自动运行的互助会（njangi）。每个人在到期日通过 Mobile Money 付款，逾期罚款会自动加收，每一轮的钱会直接转给轮到的成员。无需司库。',
  tnNew: '创建互助会',
  tnJoinCode: '用邀请码加入',
  tnEmpty: '你还没有加入任何互助会。',
  tnStForming: '等待成员',
  tnStActive: '进行中',
  tnStDone: '已结束',
  tnStCancelled: '已取消',
  tnMembersOf: (members, max) => `${members}/${max} 位成员`,
  tnPerRound: (amount) => `每轮 ${amount}`,
  tnFreqWeekly: '每周',
  tnFreqBiweekly: '每 2 周',
  tnFreqMonthly: '每月',
  tnOwe: (amount) => `你应付 ${amount}`,
  tnReceiveOn: (date) => `你的收款日期：${date}`,
  tnStartsOn: (date) => `${date} 开始`,
  tnCreateTitle: '新建互助会',
  tnName: '名称',
  tnNamePh: '例如 Njangi des mamans',
  tnAmount: '每位成员的出资（FCFA）',
  tnFreq: '频率',
  tnStart: '第一轮',
  tnStartIn1h: '1 小时后',
  tnStartTomorrow: '明天 9:00',
  tnStart3d: '3 天后',
  tnStart1w: '1 周后',
  tnStart2w: '2 周后',
  tnMax: '成员人数（3 到 30）',
  tnOrder: '谁先收款',
  tnOrderRandom: '随机抽签',
  tnOrderJoin: '按加入顺序',
  tnFine: '逾期罚款',
  tnFineNone: '无',
  tnFineFixed: '固定金额',
  tnFinePercent: '百分比',
  tnFineValueFixed: '罚款（FCFA）',
  tnFineValuePct: '罚款（出资的 %，1 到 50）',
  tnGrace: '到期后的宽限小时数（0 到 168）',
  tnNote: '规则或备注（可选）',
  tnCreate: '创建互助会',
  tnPotInfo: (amount) => `满员时每轮发放 ${amount}（收款人不用支付自己收款的那一轮）。`,
  tnJoinTitle: '加入互助会',
  tnCodeLabel: '邀请码',
  tnFind: '查找',
  tnCodeNotFound: '没有使用此邀请码的互助会。',
  tnConsent: (amount, frequency) =>
    `加入即表示你同意通过 Mobile Money ${frequency}支付 ${amount}。每次你的手机都会要求输入 PIN。Ruzuvavi 不保管你的钱：钱会转给轮到的成员。`,
  tnFineNoneLine: '没有逾期罚款。',
  tnFineLine: (fine, hours) => `出资逾期超过 ${hours} 小时，将被罚款 ${fine}。`,
  tnJoinBtn: '加入这个互助会',
  tnAlready: '你已在这个互助会中。',
  tnOpen: '打开',
  tnErrNoWallet: '请先在钱包中添加你的 Mobile Money 号码。',
  tnErrFull: '这个互助会已满员。',
  tnErrStarted: '这个互助会已经开始。',
  tnErrGeneric: '出现了问题。请检查网络，然后重试。',
  tnPot: '本轮总额',
  tnRoundOf: (round, total) => `第 ${round} 轮，共 ${total} 轮`,
  tnReceiver: (name) => `${name} 收款`,
  tnYouReceive: '本轮由你收款',
  tnYourDues: '你的出资',
  tnNoDues: '现在没有需要支付的款项。',
  tnPayNow: (amount) => `立即支付 ${amount}`,
  tnPayAuto: '到期日你的手机也会自动要求输入 PIN。',
  tnPaying: '正在等待你在手机上输入 PIN…',
  tnPaidOk: '已付款',
  tnPending: '待付款',
  tnLateTag: '逾期',
  tnMissed: '未缴',
  tnDueBy: (date) => `${date} 到期`,
  tnFineTag: (amount) => `+ 罚款 ${amount}`,
  tnMembersTitle: '成员',
  tnRoundsTitle: '轮次',
  tnActivity: '动态',
  tnInvite: '邀请码',
  tnShare: '分享邀请',
  tnShareText: (tontine, code) => `在 Ruzuvavi 上用这个邀请码加入我的互助会“${tontine}”：${code}`,
  tnChat: '群聊',
  tnStartNow: '立即开始',
  tnStartNowAsk: '现在开始互助会？将抽签决定收款顺序，之后任何人都无法加入。',
  tnCancelT: '取消这个互助会',
  tnCancelAsk: '取消这个互助会？目前还没有任何付款。',
  tnLeave: '退出',
  tnLeaveAsk: '退出这个互助会？',
  tnRemove: '移除',
  tnAutoStart: (date) => `如果至少有 3 位成员加入，将于 ${date} 自动开始。`,
  tnTest: '测试模式：不会产生真实的资金流动。成员点按“立即支付”来模拟出资。',
  tnHowTitle: '运作方式',
  tnHow:
    '• 每到到期日，除收款人外，每位成员都要缴纳出资。\n• 你的手机会自动要求输入 Mobile Money 的 PIN。你也可以点按“立即支付”。\n• 超过宽限时间仍未支付：加收罚款。再过 48 小时仍未支付：款项仍需缴纳，并计为一次未缴。\n• 钱会被安全保管，在这一轮全部缴齐后直接转给收款人。如果收款人自己还有未缴的出资，需等到缴清后才能收款。\n• 任何人都不能提前放款，创建者也不能。一切都记录在动态列表中。',
  tnStrikes: '次未缴',
  tnEvent: (kind, name, round, amount) => {
    switch (kind) {
      case 'created':
        return '互助会已创建';
      case 'joined':
        return `${name} 已加入`;
      case 'left':
        return `${name} 已退出`;
      case 'removed':
        return `${name} 已被移除`;
      case 'started':
        return '已开始：已抽签决定收款顺序';
      case 'round_open':
        return `第 ${round} 轮已开始，${name} 收款`;
      case 'paid':
        return `${name} 已付款`;
      case 'fined':
        return `${name} 被处以逾期罚款 ${amount}`;
      case 'round_closed':
        return `第 ${round} 轮已结束`;
      case 'paid_out':
        return `${name} 收到 ${amount}`;
      case 'finished':
        return '互助会已结束';
      case 'cancelled':
        return '互助会已取消';
      case 'attempt_failed':
        return `${name}：付款未成功，将再次请求付款`;
      case 'refunded':
        return `${name}：付款已退还，将再次请求付款`;
      case 'returned':
        return `${name}：付款已退还`;
      case 'share':
        return `${name} 选择了份额`;
      case 'rules':
        return '创建者更改了规则';
      case 'meeting_fine':
        return `${name}：聚会罚款 ${amount}`;
      default:
        return kind;
    }
  },
  tnHandsTitle: '额外份数和倍数',
  tnHandsHint:
    '一份 = 多一次轮次：一个人可以持有 2 或 3 份，每份都要付款，每份也各收一次款。倍数 = 支付 2 倍、3 倍…，并在同一轮收取 2 倍、3 倍。每个人收回的总是正好等于自己所付的。',
  tnMaxHands: '每人允许的份数（1 = 普通）',
  tnMaxMult: '允许的倍数（1 = 普通）',
  tnFineAbsent: '缺席线下聚会的罚款（FCFA，0 = 无）',
  tnFineLateMeet: '线下聚会迟到的罚款（FCFA，0 = 无）',
  tnMeetNote: '由你（创建者）标记谁到场、谁迟到、谁缺席。罚款归该轮的收款成员所有。',
  tnTooLarge: '金额过大：出资 × 最大倍数 × 最大倍数 × 份数必须低于 650,000 FCFA。请降低其中一项。',
  tnYourShare: '你的份额',
  tnHandsLabel: '份数',
  tnMultLabel: '倍数',
  tnShareLine: (hands, multiple) =>
    `${hands} 份 × ${multiple}：你收款 ${hands} 次，支付和收取的金额均为 ${multiple} 倍。`,
  tnMyShare: '我的份额',
  tnSaveShare: '保存我的份额',
  tnRulesTitle: '规则',
  tnEditRules: '更改罚款和宽限时间',
  tnRulesNote: '更改只对之后的事项生效。所有人都会收到通知。',
  tnSave: '保存',
  tnMeetTitle: '线下聚会',
  tnMeetHint: '选择轮次，然后标记每位成员。',
  tnMeetRound: (round) => `第 ${round} 轮`,
  tnPresent: '到场',
  tnLateMeet: '迟到',
  tnAbsent: '缺席',
  tnAskPay: '请人代付',
  tnSponsorShareText: (tontine, code) =>
    `请帮我支付互助会“${tontine}”的出资：在 Ruzuvavi 中，钱包 › 互助会 › 替成员付款，付款码 ${code}`,
  tnPaidBy: (name) => `由 ${name} 支付`,
  tnFineKindAbsent: '缺席罚款',
  tnFineKindLate: '迟到罚款',
  tnShareTag: (hands, multiple) =>
    [hands > 1 && `${hands} 份`, multiple > 1 && `×${multiple}`].filter(Boolean).join(' '),
  tnMeetFineLine: (absent, late) => `聚会罚款：缺席 ${absent}，迟到 ${late}。`,
  tnHandsLine: (hands, multiple) => `每人最多 ${hands} 份，倍数最高 ×${multiple}。`,
  tnSponsorEntry: '替成员付款',
  tnSponsorTitle: '替成员付款',
  tnSponsorHint: '输入成员发给你的付款码。你无需加入互助会。你的 Mobile Money 会要求输入 PIN。',
  tnSponsorMember: (name) => `替 ${name} 付款`,
  tnSponsorPayBtn: (amount) => `支付 ${amount}`,
  tnSponsorDone: '谢谢你！已告知该成员你付了款。',
  tnSponsorPaid: '这一笔已付款。',
  tnErrShare: '这个互助会不允许此份额，或互助会的份数过多（最多 60 份）。',
  tnErrTooLarge: '金额过大：请降低出资、份数或倍数。',
  tnErrSponsor: '你不能支付这一笔（已付款、正在处理，或你就是收款人）。',
  tnErrDueChanged: '金额有变化。付款前请核对新的金额。',
};
