/**
 * Supplies the English wording for tontines: creating and joining one, paying dues, fines,
 * meetings and paying for another member. Formatters receive amounts and dates as finished strings
 * and counts as numbers, so currency and date formats are decided before the call. Limits such as
 * 3 to 30 members or 650,000 FCFA are written into the sentences and have to be edited by hand,
 * here and in Spanish, when a rule changes. Without `as const` the values have the type `string`,
 * which lets a translation use other words.
 */
export const tontines = {
  tnIntro:
    "A tontine (njangi) that runs by itself. Everyone pays on the due date by Mobile Money, late fines are added automatically, and each round's money goes straight to the member whose turn it is. No treasurer needed.",
  tnNew: 'Create a tontine',
  tnJoinCode: 'Join with a code',
  tnEmpty: 'You are not in any tontine yet.',
  tnStForming: 'Waiting for members',
  tnStActive: 'Running',
  tnStDone: 'Finished',
  tnStCancelled: 'Cancelled',
  // Current members come first, then the maximum: 4 and 12 give "4 of 12 members". Both are
  // numbers, so swapping them still compiles.
  tnMembersOf: (members: number, max: number) => `${members} of ${max} members`,
  tnPerRound: (amount: string) => `${amount} each round`,
  tnFreqWeekly: 'every week',
  tnFreqBiweekly: 'every 2 weeks',
  tnFreqMonthly: 'every month',
  tnOwe: (amount: string) => `You owe ${amount}`,
  tnReceiveOn: (date: string) => `You receive on ${date}`,
  tnStartsOn: (date: string) => `Starts ${date}`,
  tnCreateTitle: 'New tontine',
  tnName: 'Name',
  tnNamePh: 'e.g. Njangi des mamans',
  tnAmount: 'Contribution per member (FCFA)',
  tnFreq: 'How often',
  tnStart: 'First round',
  tnStartIn1h: 'In 1 hour',
  tnStartTomorrow: 'Tomorrow 9:00',
  tnStart3d: 'In 3 days',
  tnStart1w: 'In 1 week',
  tnStart2w: 'In 2 weeks',
  tnMax: 'Number of members (3 to 30)',
  tnOrder: 'Who receives first',
  tnOrderRandom: 'Random draw',
  tnOrderJoin: 'Order of joining',
  tnFine: 'Late fine',
  tnFineNone: 'None',
  tnFineFixed: 'Fixed amount',
  tnFinePercent: 'Percent',
  tnFineValueFixed: 'Fine (FCFA)',
  tnFineValuePct: 'Fine (% of the contribution, 1 to 50)',
  tnGrace: 'Hours allowed after the due date (0 to 168)',
  tnNote: 'Rules or note (optional)',
  tnCreate: 'Create tontine',
  // The amount is the payout, without the receiver's own contribution: with 10 members of one hand
  // each and 1,000 FCFA, nine pay, so the matching value is 9,000 FCFA.
  tnPotInfo: (amount: string) =>
    `A full group pays out ${amount} per round (the receiver does not pay their own round).`,
  tnJoinTitle: 'Join a tontine',
  tnCodeLabel: 'Invite code',
  tnFind: 'Find',
  tnCodeNotFound: 'No tontine with this code.',
  // The frequency lands in mid-sentence, so it has to be a lower-case phrase like `tnFreqWeekly`:
  // "5,000 FCFA" and "every week" give "agree to pay 5,000 FCFA every week by Mobile Money".
  tnConsent: (amount: string, frequency: string) =>
    `By joining you agree to pay ${amount} ${frequency} by Mobile Money. Your phone will ask for your PIN each time. Ruzuvavi does not keep your money: it goes to the member whose turn it is.`,
  tnFineNoneLine: 'There is no late fine.',
  // Exactly 1 drops the plural s: 1 gives "1 hour", 0 and 24 give "0 hours" and "24 hours". The
  // fine is a string, so a fixed sum and a percentage both fit. `tnFineNoneLine` is the text for a
  // tontine without a fine.
  tnFineLine: (fine: string, hours: number) =>
    `A contribution that is late by more than ${hours} hour${hours === 1 ? '' : 's'} gets a fine of ${fine}.`,
  tnJoinBtn: 'Join this tontine',
  tnAlready: 'You are already in this tontine.',
  tnOpen: 'Open',
  tnErrNoWallet: 'Add your Mobile Money number in the Wallet first.',
  tnErrFull: 'This tontine is full.',
  tnErrStarted: 'This tontine has already started.',
  tnErrGeneric: 'Something went wrong. Check your connection and try again.',
  tnPot: 'Pot this round',
  tnRoundOf: (round: number, total: number) => `Round ${round} of ${total}`,
  // Speaks of the receiver in the third person; `tnYouReceive` is the wording for the user's own
  // turn.
  tnReceiver: (name: string) => `${name} receives`,
  tnYouReceive: 'You receive this round',
  tnYourDues: 'Your contributions',
  tnNoDues: 'Nothing to pay right now.',
  tnPayNow: (amount: string) => `Pay ${amount} now`,
  tnPayAuto: 'Your phone is also asked for the PIN automatically on the due date.',
  tnPaying: 'Waiting for your PIN on your phone…',
  tnPaidOk: 'Paid',
  tnPending: 'To pay',
  tnLateTag: 'Late',
  tnMissed: 'Missed',
  tnDueBy: (date: string) => `Due ${date}`,
  // The leading plus makes this a suffix for the contribution that the fine is added to.
  tnFineTag: (amount: string) => `+ fine ${amount}`,
  tnMembersTitle: 'Members',
  tnRoundsTitle: 'Rounds',
  tnActivity: 'Activity',
  tnInvite: 'Invite code',
  tnShare: 'Share invitation',
  tnShareText: (tontine: string, code: string) => `Join my tontine "${tontine}" on Ruzuvavi with this code: ${code}`,
  tnChat: 'Group chat',
  tnStartNow: 'Start now',
  tnStartNowAsk: 'Start the tontine now? The order of receiving is drawn and nobody can join afterwards.',
  tnCancelT: 'Cancel this tontine',
  tnCancelAsk: 'Cancel this tontine? Nothing has been paid yet.',
  tnLeave: 'Leave',
  tnLeaveAsk: 'Leave this tontine?',
  tnRemove: 'Remove',
  // The 3 is fixed in the words and repeats the lower end of the range in `tnMax`; change both
  // together.
  tnAutoStart: (date: string) => `It starts by itself on ${date} if at least 3 members have joined.`,
  tnTest: 'TEST MODE: no real money moves. Members tap "Pay now" to simulate their contribution.',
  tnHowTitle: 'How it works',
  tnHow:
    '• On each due date, every member except the receiver owes the contribution.\n• Your phone is asked for your Mobile Money PIN automatically. You can also tap Pay now.\n• Late after the grace time: the fine is added. Still unpaid 48 hours later: it stays due and counts as a missed contribution.\n• The money is held safely, then goes straight to the receiver once the round is complete. A receiver who has unpaid contributions of their own waits until they pay.\n• Nobody can pay out early, not even the creator. Everything is written in the activity list.',
  tnStrikes: 'missed',
  // Turns one activity entry into a sentence. The signature is the same for every kind, and each
  // case picks what it needs: `fined` uses the name and the amount, `finished` uses no argument.
  tnEvent: (kind: string, name: string, round: number | undefined, amount: string) => {
    switch (kind) {
      case 'created':
        return 'Tontine created';
      case 'joined':
        return `${name} joined`;
      case 'left':
        return `${name} left`;
      case 'removed':
        return `${name} was removed`;
      case 'started':
        return 'Started: the order of receiving was drawn';
      // This kind and `round_closed` need a round number; with undefined the text would begin
      // "Round undefined".
      case 'round_open':
        return `Round ${round} opened, ${name} receives`;
      case 'paid':
        return `${name} paid`;
      case 'fined':
        return `${name} got a late fine of ${amount}`;
      case 'round_closed':
        return `Round ${round} closed`;
      case 'paid_out':
        return `${name} received ${amount}`;
      case 'finished':
        return 'Tontine finished';
      case 'cancelled':
        return 'Tontine cancelled';
      case 'attempt_failed':
        return `${name}: payment did not go through, it will be asked again`;
      case 'refunded':
        return `${name}: payment refunded, it will be asked again`;
      // Unlike `refunded`, this text does not announce another payment request.
      case 'returned':
        return `${name}: payment refunded`;
      case 'share':
        return `${name} chose a share`;
      case 'rules':
        return 'The creator changed the rules';
      case 'meeting_fine':
        return `${name}: meeting fine of ${amount}`;
      // `kind` is a plain string, so the compiler does not report a kind without a case. Such an
      // entry shows its raw code instead of an empty line.
      default:
        return kind;
    }
  },
  tnHandsTitle: 'Extra hands and multiples',
  tnHandsHint:
    'A hand = one more turn: one person can take 2 or 3 hands, pays for each one and is paid separately for each one. A multiple = paying 2×, 3×… and receiving 2×, 3× in ONE turn. Everybody always gets back exactly what they paid.',
  tnMaxHands: 'Hands allowed per person (1 = normal)',
  tnMaxMult: 'Multiple allowed (1 = normal)',
  tnFineAbsent: 'Fine for being absent at a physical meeting (FCFA, 0 = none)',
  tnFineLateMeet: 'Fine for being late at a physical meeting (FCFA, 0 = none)',
  tnMeetNote:
    'You (the creator) mark who came, who was late and who was absent. The fine goes to the member who receives that round.',
  tnTooLarge:
    'Too big: contribution × biggest multiple × biggest multiple × hands must stay under 650,000 FCFA. Lower one of them.',
  tnYourShare: 'Your share',
  tnHandsLabel: 'Hands',
  tnMultLabel: 'Multiple',
  // Hands count the payouts and the multiple scales their size: 2 and 3 read "you receive 2
  // time(s)" and "3 times bigger".
  tnShareLine: (hands: number, multiple: number) =>
    `${hands} hand(s) × ${multiple}: you receive ${hands} time(s), and what you pay and receive is ${multiple} times bigger.`,
  tnMyShare: 'My share',
  tnSaveShare: 'Save my share',
  tnRulesTitle: 'Rules',
  tnEditRules: 'Change fines and grace time',
  tnRulesNote: 'A change only counts for what comes next. Everybody is told.',
  tnSave: 'Save',
  tnMeetTitle: 'Physical meeting',
  tnMeetHint: 'Choose the round, then mark each member.',
  tnMeetRound: (round: number) => `Round ${round}`,
  tnPresent: 'Present',
  tnLateMeet: 'Late',
  tnAbsent: 'Absent',
  tnAskPay: 'Ask someone to pay',
  // The path in this message quotes the label in `tnSponsorEntry`; if that label changes, the
  // message has to follow or the reader looks for an entry with the wrong name.
  tnSponsorShareText: (tontine: string, code: string) =>
    `Please pay my contribution for the tontine "${tontine}": in Ruzuvavi, Wallet › Tontines › Pay for a member, code ${code}`,
  tnPaidBy: (name: string) => `Paid by ${name}`,
  tnFineKindAbsent: 'Absence fine',
  tnFineKindLate: 'Lateness fine',
  // A part is `false` when its number is 1, `filter(Boolean)` drops it and `join` puts a space
  // between the rest. 2 and 3 give "2 hands ×3", 1 and 3 give "×3", and 1 and 1 give an empty
  // string, so the caller has to expect an empty tag.
  tnShareTag: (hands: number, multiple: number) =>
    [hands > 1 && `${hands} hands`, multiple > 1 && `×${multiple}`].filter(Boolean).join(' '),
  tnMeetFineLine: (absent: string, late: string) => `Meeting fines: absent ${absent}, late ${late}.`,
  // Takes the limits of the tontine, while `tnShareLine` describes the share of one member.
  tnHandsLine: (hands: number, multiple: number) => `Up to ${hands} hand(s) per person, multiple up to ×${multiple}.`,
  tnSponsorEntry: 'Pay for a member',
  tnSponsorTitle: 'Pay for a member',
  tnSponsorHint:
    'Enter the code the member sent you. You do not need to be in the tontine. Your Mobile Money will ask for your PIN.',
  tnSponsorMember: (name: string) => `For ${name}`,
  tnSponsorPayBtn: (amount: string) => `Pay ${amount}`,
  tnSponsorDone: 'Thank you! The member was told you paid.',
  tnSponsorPaid: 'This one is already paid.',
  tnErrShare: 'This share is not allowed in this tontine, or the tontine has too many hands (60 at most).',
  tnErrTooLarge: 'Too big: lower the contribution, the hands or the multiple.',
  tnErrSponsor: 'This cannot be paid by you (already paid, in progress, or you are the receiver).',
  tnErrDueChanged: 'The amount has changed. Check the new one before you pay.',
};
