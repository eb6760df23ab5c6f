/*
 * Holds the Arabic texts for savings groups: creating and joining one, paying dues and fines,
 * choosing shares, meetings, and paying for another member. Values are put in by functions that do
 * no arithmetic, so amounts and dates have to arrive ready to read. `tnEvent` differs in that it
 * chooses a whole sentence by the kind of event. Several texts quote the labels of buttons or
 * menus, so a renamed label has to be changed there too.
 */
import type { tontines as English } from '../en/tontines';

/**
 * The type comes from the English texts, which also fix the order of each function's parameters.
 * The sentences here may use them in another order.
 */
export const tontines: typeof English = {
  tnIntro:
    'جمعية ادخار (njangi) تسير وحدها. يدفع الجميع في موعد الاستحقاق عبر Mobile Money، وتُضاف غرامات التأخير تلقائيًا، ويذهب مال كل دور مباشرة إلى العضو الذي حان دوره. لا حاجة إلى أمين صندوق.',
  tnNew: 'إنشاء جمعية',
  tnJoinCode: 'الانضمام برمز',
  tnEmpty: 'لست في أي جمعية بعد.',
  tnStForming: 'بانتظار الأعضاء',
  tnStActive: 'جارية',
  tnStDone: 'منتهية',
  tnStCancelled: 'ملغاة',
  // The count follows a colon so that the noun fits every number: 5 of 12 reads as "Members: 5 of
  // 12".
  tnMembersOf: (members, max) => `الأعضاء: ${members} من ${max}`,
  // No currency is added here, unlike in the labels of the input fields, so `amount` must already
  // contain it.
  tnPerRound: (amount) => `كل دور ${amount}`,
  tnFreqWeekly: 'كل أسبوع',
  tnFreqBiweekly: 'كل أسبوعين',
  tnFreqMonthly: 'كل شهر',
  tnOwe: (amount) => `عليك دفع ${amount}`,
  // The date follows the Arabic word for "on", so it has to read well after that word.
  tnReceiveOn: (date) => `تقبض في ${date}`,
  tnStartsOn: (date) => `تبدأ في ${date}`,
  tnCreateTitle: 'جمعية جديدة',
  tnName: 'الاسم',
  tnNamePh: 'مثال: Njangi des mamans',
  tnAmount: 'قسط كل عضو (FCFA)',
  tnFreq: 'كم مرة',
  tnStart: 'الدور الأول',
  tnStartIn1h: 'بعد ساعة',
  tnStartTomorrow: 'غدًا 9:00',
  tnStart3d: 'بعد 3 أيام',
  tnStart1w: 'بعد أسبوع',
  tnStart2w: 'بعد أسبوعين',
  tnMax: 'عدد الأعضاء (من 3 إلى 30)',
  tnOrder: 'من يقبض أولًا',
  tnOrderRandom: 'بالقرعة',
  tnOrderJoin: 'حسب ترتيب الانضمام',
  tnFine: 'غرامة التأخير',
  tnFineNone: 'بدون',
  tnFineFixed: 'مبلغ ثابت',
  tnFinePercent: 'نسبة مئوية',
  tnFineValueFixed: 'الغرامة (FCFA)',
  tnFineValuePct: 'الغرامة (% من القسط، من 1 إلى 50)',
  tnGrace: 'ساعات السماح بعد موعد الاستحقاق (من 0 إلى 168)',
  tnNote: 'قواعد أو ملاحظة (اختياري)',
  tnCreate: 'إنشاء الجمعية',
  // The sentence says that the receiver does not pay in their own round, so `amount` must already
  // leave that share out. With 5 members at 10,000 each it would be 40,000.
  tnPotInfo: (amount) => `عند اكتمال العدد يُدفع ${amount} في كل دور (لا يدفع القابض قسط دوره).`,
  tnJoinTitle: 'الانضمام إلى جمعية',
  tnCodeLabel: 'رمز الدعوة',
  tnFind: 'بحث',
  tnCodeNotFound: 'لا توجد جمعية بهذا الرمز.',
  // `frequency` follows the amount directly and has to be a phrase such as "every week", like the
  // `tnFreq` texts, not a key such as "weekly".
  tnConsent: (amount, frequency) =>
    `بانضمامك توافق على دفع ${amount} ${frequency} عبر Mobile Money. سيطلب هاتفك رمز PIN في كل مرة. لا يحتفظ Ruzuvavi بمالك: يذهب إلى العضو الذي حان دوره.`,
  tnFineNoneLine: 'لا توجد غرامة تأخير.',
  // The sentence names the hours of grace first and the fine last, the reverse of the parameters.
  // `fine` needs its own unit, since it can be a sum or a percentage.
  tnFineLine: (fine, hours) => `القسط الذي يتأخر أكثر من ساعات السماح (${hours}) يُغرَّم بـ ${fine}.`,
  tnJoinBtn: 'الانضمام إلى هذه الجمعية',
  tnAlready: 'أنت في هذه الجمعية بالفعل.',
  tnOpen: 'فتح',
  tnErrNoWallet: 'أضف رقم Mobile Money الخاص بك في المحفظة أولًا.',
  tnErrFull: 'هذه الجمعية مكتملة العدد.',
  tnErrStarted: 'بدأت هذه الجمعية بالفعل.',
  tnErrGeneric: 'حدث خطأ ما. تحقق من الاتصال وحاول مجددًا.',
  tnPot: 'مبلغ هذا الدور',
  tnRoundOf: (round, total) => `الدور ${round} من ${total}`,
  tnReceiver: (name) => `يقبض ${name}`,
  tnYouReceive: 'أنت تقبض هذا الدور',
  tnYourDues: 'أقساطك',
  tnNoDues: 'لا شيء عليك دفعه الآن.',
  tnPayNow: (amount) => `دفع ${amount} الآن`,
  tnPayAuto: 'يُطلب رمز PIN تلقائيًا على هاتفك أيضًا في موعد الاستحقاق.',
  tnPaying: 'بانتظار رمز PIN على هاتفك…',
  tnPaidOk: 'مدفوع',
  tnPending: 'مطلوب دفعه',
  tnLateTag: 'متأخر',
  tnMissed: 'فائت',
  tnDueBy: (date) => `مستحق في ${date}`,
  tnFineTag: (amount) => `+ غرامة ${amount}`,
  tnMembersTitle: 'الأعضاء',
  tnRoundsTitle: 'الأدوار',
  tnActivity: 'النشاط',
  tnInvite: 'رمز الدعوة',
  tnShare: 'مشاركة الدعوة',
  // An invitation that is sent to others. The code comes last, after a colon, so it stands apart
  // from the sentence.
  tnShareText: (tontine, code) => `انضم إلى جمعيتي «${tontine}» على Ruzuvavi بهذا الرمز: ${code}`,
  tnChat: 'محادثة المجموعة',
  tnStartNow: 'البدء الآن',
  tnStartNowAsk: 'بدء الجمعية الآن؟ يُحدَّد ترتيب القبض بالقرعة ولا يمكن لأحد الانضمام بعد ذلك.',
  tnCancelT: 'إلغاء هذه الجمعية',
  tnCancelAsk: 'إلغاء هذه الجمعية؟ لم يُدفع شيء بعد.',
  tnLeave: 'مغادرة',
  tnLeaveAsk: 'مغادرة هذه الجمعية؟',
  tnRemove: 'إزالة',
  // The least number of members, 3, is part of the text and also the lower bound in `tnMax`. The
  // two must change together.
  tnAutoStart: (date) => `تبدأ وحدها في ${date} إذا انضم 3 أعضاء على الأقل.`,
  tnTest: 'وضع الاختبار: لا تنتقل أموال حقيقية. يضغط الأعضاء «دفع الآن» لمحاكاة دفع القسط.',
  tnHowTitle: 'كيف تعمل',
  tnHow:
    '• في كل موعد استحقاق، على كل عضو دفع القسط، ما عدا القابض.\n• يُطلب رمز PIN الخاص بـ Mobile Money على هاتفك تلقائيًا. ويمكنك أيضًا ضغط «دفع الآن».\n• التأخر بعد مهلة السماح: تُضاف الغرامة. عدم الدفع بعد 48 ساعة أخرى: يبقى القسط مستحقًا ويُحسب قسطًا فائتًا.\n• يُحتجز المال بأمان، ثم يذهب مباشرة إلى القابض عند اكتمال الدور. وإذا كانت على القابض أقساط غير مدفوعة، فإنه ينتظر إلى أن يدفعها.\n• لا أحد يستطيع صرف المال مبكرًا، ولا حتى المنشئ. كل شيء مدوّن في قائمة النشاط.',
  tnStrikes: 'فائت',
  // Turns one entry of the activity list into a sentence. Callers pass all four values, but each
  // kind uses only what it needs: `round` matters for opening and closing a round, and `amount`
  // for the two fines and a payout.
  tnEvent: (kind, name, round, amount) => {
    switch (kind) {
      case 'created':
        return 'أُنشئت الجمعية';
      case 'joined':
        return `انضم ${name}`;
      case 'left':
        return `غادر ${name}`;
      case 'removed':
        return `أُزيل ${name}`;
      case 'started':
        return 'بدأت: حُدِّد ترتيب القبض بالقرعة';
      // Here `name` is the member who receives this round, not somebody who did something.
      case 'round_open':
        return `فُتح الدور ${round}، يقبض ${name}`;
      case 'paid':
        return `دفع ${name}`;
      case 'fined':
        return `غُرِّم ${name} بسبب التأخير: ${amount}`;
      case 'round_closed':
        return `أُغلق الدور ${round}`;
      case 'paid_out':
        return `قبض ${name} مبلغ ${amount}`;
      case 'finished':
        return 'انتهت الجمعية';
      case 'cancelled':
        return 'أُلغيت الجمعية';
      case 'attempt_failed':
        return `العضو ${name}: لم يتم الدفع، وسيُطلب مجددًا`;
      // In both this case and `returned` the money went back to the member. Only this one adds
      // that the payment will be asked for again, so the two must not be merged.
      case 'refunded':
        return `العضو ${name}: رُدّ المبلغ المدفوع، وسيُطلب مجددًا`;
      case 'returned':
        return `العضو ${name}: رُدّ المبلغ المدفوع`;
      case 'share':
        return `اختار ${name} حصة`;
      case 'rules':
        return 'غيّر المنشئ القواعد';
      case 'meeting_fine':
        return `العضو ${name}: غرامة اجتماع ${amount}`;
      // A kind without a sentence of its own is shown as it came, so the list has no empty row.
      default:
        return kind;
    }
  },
  tnHandsTitle: 'الأسهم الإضافية والمضاعفات',
  tnHandsHint:
    'السهم = دور إضافي: يمكن للشخص الواحد أخذ سهمين أو 3 أسهم، فيدفع عن كل سهم ويقبض عن كل سهم على حدة. المضاعف = دفع الضعف أو 3 أضعاف… وقبض الضعف أو 3 أضعاف في دور واحد. يسترد كل شخص دائمًا ما دفعه بالضبط.',
  tnMaxHands: 'الأسهم المسموح بها لكل شخص (1 = عادي)',
  tnMaxMult: 'المضاعف المسموح به (1 = عادي)',
  tnFineAbsent: 'غرامة الغياب عن اجتماع حضوري (FCFA، القيمة 0 = بدون)',
  tnFineLateMeet: 'غرامة التأخر عن اجتماع حضوري (FCFA، القيمة 0 = بدون)',
  tnMeetNote: 'أنت (المنشئ) تسجّل من حضر ومن تأخر ومن غاب. تذهب الغرامة إلى العضو الذي يقبض ذلك الدور.',
  tnTooLarge: 'كبير جدًا: القسط × أكبر مضاعف × أكبر مضاعف × عدد الأسهم يجب أن يبقى أقل من 650,000 FCFA. خفّض أحدها.',
  tnYourShare: 'حصتك',
  tnHandsLabel: 'الأسهم',
  tnMultLabel: 'المضاعف',
  // Each value appears twice. With 2 shares and a multiplier of 3, the member receives 2 times,
  // and what they pay and receive is multiplied by 3.
  tnShareLine: (hands, multiple) =>
    `الأسهم: ${hands}، المضاعف: ×${multiple}. مرات القبض: ${hands}، ويُضرب ما تدفعه وما تقبضه في ${multiple}.`,
  tnMyShare: 'حصتي',
  tnSaveShare: 'حفظ حصتي',
  tnRulesTitle: 'القواعد',
  tnEditRules: 'تغيير الغرامات ومهلة السماح',
  tnRulesNote: 'لا يسري التغيير إلا على ما سيأتي. ويُبلَّغ به الجميع.',
  tnSave: 'حفظ',
  tnMeetTitle: 'اجتماع حضوري',
  tnMeetHint: 'اختر الدور، ثم سجّل حضور كل عضو.',
  tnMeetRound: (round) => `الدور ${round}`,
  tnPresent: 'حاضر',
  tnLateMeet: 'متأخر',
  tnAbsent: 'غائب',
  tnAskPay: 'اطلب من شخص أن يدفع',
  // The message explains the way through the app and quotes the menu entry `tnSponsorEntry` word
  // for word. If that label changes, this text has to follow, or the reader will look for an entry
  // that is not there.
  tnSponsorShareText: (tontine, code) =>
    `من فضلك ادفع قسطي في جمعية «${tontine}»: في Ruzuvavi، المحفظة › جمعيات الادخار › الدفع عن عضو، الرمز ${code}`,
  tnPaidBy: (name) => `دفعه ${name}`,
  tnFineKindAbsent: 'غرامة غياب',
  tnFineKindLate: 'غرامة تأخر',
  // Names only what differs from the normal single share. 2 and 1 give just the shares, 1 and 3
  // give "×3", and 1 and 1 give an empty string, because the false parts are filtered out before
  // joining.
  tnShareTag: (hands, multiple) =>
    [hands > 1 && `الأسهم: ${hands}`, multiple > 1 && `×${multiple}`].filter(Boolean).join(' '),
  // Two strings in a fixed order, first the fine for absence and then the one for being late.
  // Swapped arguments would pass the type check.
  tnMeetFineLine: (absent, late) => `غرامات الاجتماع: الغياب ${absent}، التأخر ${late}.`,
  // These are the most that the group allows one person, while `tnShareLine` takes what a member
  // has chosen.
  tnHandsLine: (hands, multiple) => `الحد الأقصى للأسهم لكل شخص: ${hands}، وللمضاعف: ×${multiple}.`,
  tnSponsorEntry: 'الدفع عن عضو',
  tnSponsorTitle: 'الدفع عن عضو',
  tnSponsorHint:
    'أدخل الرمز الذي أرسله إليك العضو. لا يلزم أن تكون في الجمعية. سيطلب منك Mobile Money رمز PIN الخاص بك.',
  tnSponsorMember: (name) => `عن ${name}`,
  tnSponsorPayBtn: (amount) => `دفع ${amount}`,
  tnSponsorDone: 'شكرًا لك! أُبلغ العضو بأنك دفعت.',
  tnSponsorPaid: 'هذا القسط مدفوع بالفعل.',
  tnErrShare: 'هذه الحصة غير مسموح بها في هذه الجمعية، أو أن في الجمعية أسهمًا كثيرة (60 على الأكثر).',
  tnErrTooLarge: 'كبير جدًا: خفّض القسط أو الأسهم أو المضاعف.',
  tnErrSponsor: 'لا يمكنك دفع هذا (مدفوع بالفعل، أو قيد الدفع، أو أنك القابض).',
  tnErrDueChanged: 'تغيّر المبلغ. تحقّق من المبلغ الجديد قبل أن تدفع.',
};
