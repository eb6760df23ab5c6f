/*
 * Gives the Spanish wording for tontines, key by key the counterpart of the English object. The
 * annotation ties the two together: a missing key, an extra key or a formatter with incompatible
 * arguments does not compile. The compiler can't compare content, so limits inside sentences, the
 * case labels in `tnEvent` and labels quoted in other texts have to be kept in step by hand.
 */
import type { tontines as English } from '../en/tontines';

/**
 * Arguments match by position, not by name. Keep the English order even where a sentence mentions
 * them the other way round, as `tnFineLine` does with the fine and the hours.
 */
export const tontines: typeof English = {
  tnIntro:
    'Una tontina (njangi) que funciona sola. Todos pagan en la fecha prevista por Mobile Money, las multas por retraso se añaden automáticamente y el dinero de cada ronda va directamente al miembro al que le toca. No hace falta tesorero.',
  tnNew: 'Crear una tontina',
  tnJoinCode: 'Unirme con un código',
  tnEmpty: 'Todavía no estás en ninguna tontina.',
  tnStForming: 'Esperando miembros',
  tnStActive: 'En marcha',
  tnStDone: 'Terminada',
  tnStCancelled: 'Cancelada',
  tnMembersOf: (members, max) => `${members} de ${max} miembros`,
  tnPerRound: (amount) => `${amount} por ronda`,
  tnFreqWeekly: 'cada semana',
  tnFreqBiweekly: 'cada 2 semanas',
  tnFreqMonthly: 'cada mes',
  tnOwe: (amount) => `Debes ${amount}`,
  // The article "el" stands before the date here and in `tnStartsOn`, `tnDueBy` and `tnAutoStart`.
  // The date has to read well after it, as "5 de mayo" does and "mañana" does not.
  tnReceiveOn: (date) => `Recibes el ${date}`,
  tnStartsOn: (date) => `Empieza el ${date}`,
  tnCreateTitle: 'Nueva tontina',
  tnName: 'Nombre',
  tnNamePh: 'p. ej. Njangi des mamans',
  tnAmount: 'Cuota por miembro (FCFA)',
  tnFreq: 'Con qué frecuencia',
  tnStart: 'Primera ronda',
  tnStartIn1h: 'En 1 hora',
  tnStartTomorrow: 'Mañana a las 9:00',
  tnStart3d: 'En 3 días',
  tnStart1w: 'En 1 semana',
  tnStart2w: 'En 2 semanas',
  tnMax: 'Número de miembros (de 3 a 30)',
  tnOrder: 'Quién recibe primero',
  tnOrderRandom: 'Por sorteo',
  tnOrderJoin: 'Por orden de llegada',
  tnFine: 'Multa por retraso',
  tnFineNone: 'Ninguna',
  tnFineFixed: 'Monto fijo',
  tnFinePercent: 'Porcentaje',
  tnFineValueFixed: 'Multa (FCFA)',
  tnFineValuePct: 'Multa (% de la cuota, de 1 a 50)',
  tnGrace: 'Horas de margen después del vencimiento (de 0 a 168)',
  tnNote: 'Reglas o nota (opcional)',
  tnCreate: 'Crear tontina',
  // Expects the payout, not the contribution: with 5 members of one hand each paying 2,000 FCFA,
  // the receiver does not pay and the fitting amount is 4 × 2,000 = 8,000 FCFA.
  tnPotInfo: (amount) => `Un grupo completo reparte ${amount} por ronda (quien recibe no paga su propia ronda).`,
  tnJoinTitle: 'Unirse a una tontina',
  tnCodeLabel: 'Código de invitación',
  tnFind: 'Buscar',
  tnCodeNotFound: 'No hay ninguna tontina con este código.',
  // Fits the lower-case `tnFreq…` phrases: "cada mes" gives "pagar 5000 FCFA cada mes por Mobile
  // Money". A capital letter in those entries would show up in mid-sentence.
  tnConsent: (amount, frequency) =>
    `Al unirte aceptas pagar ${amount} ${frequency} por Mobile Money. Tu teléfono te pedirá el PIN cada vez. Ruzuvavi no guarda tu dinero: va al miembro al que le toca.`,
  tnFineNoneLine: 'No hay multa por retraso.',
  // 1 gives "más de 1 hora de retraso"; other numbers, 0 included, give "horas".
  tnFineLine: (fine, hours) =>
    `Una cuota con más de ${hours} hora${hours === 1 ? '' : 's'} de retraso lleva una multa de ${fine}.`,
  tnJoinBtn: 'Unirme a esta tontina',
  tnAlready: 'Ya estás en esta tontina.',
  tnOpen: 'Abrir',
  tnErrNoWallet: 'Primero añade tu número de Mobile Money en Billetera.',
  tnErrFull: 'Esta tontina está completa.',
  tnErrStarted: 'Esta tontina ya empezó.',
  tnErrGeneric: 'Algo salió mal. Revisa tu conexión e inténtalo de nuevo.',
  tnPot: 'Bote de esta ronda',
  tnRoundOf: (round, total) => `Ronda ${round} de ${total}`,
  // The verb comes first, as in the `round_open` event, so the argument has to be the bare name.
  tnReceiver: (name) => `Recibe ${name}`,
  tnYouReceive: 'Esta ronda la recibes tú',
  tnYourDues: 'Tus cuotas',
  tnNoDues: 'No tienes nada que pagar ahora.',
  tnPayNow: (amount) => `Pagar ${amount} ahora`,
  tnPayAuto: 'En la fecha de vencimiento, tu teléfono también te pide el PIN automáticamente.',
  tnPaying: 'Esperando tu PIN en tu teléfono…',
  tnPaidOk: 'Pagado',
  tnPending: 'Por pagar',
  tnLateTag: 'Con retraso',
  tnMissed: 'Sin pagar',
  tnDueBy: (date) => `Vence el ${date}`,
  tnFineTag: (amount) => `+ multa ${amount}`,
  tnMembersTitle: 'Miembros',
  tnRoundsTitle: 'Rondas',
  tnActivity: 'Actividad',
  tnInvite: 'Código de invitación',
  tnShare: 'Compartir invitación',
  // The name goes between the quotes unchanged, and the code comes last, where it is easy to copy.
  tnShareText: (tontine, code) => `Únete a mi tontina "${tontine}" en Ruzuvavi con este código: ${code}`,
  tnChat: 'Chat del grupo',
  tnStartNow: 'Empezar ahora',
  tnStartNowAsk: '¿Empezar la tontina ahora? Se sortea el orden para recibir y después nadie más puede unirse.',
  tnCancelT: 'Cancelar esta tontina',
  tnCancelAsk: '¿Cancelar esta tontina? Todavía no se ha pagado nada.',
  tnLeave: 'Salir',
  tnLeaveAsk: '¿Salir de esta tontina?',
  tnRemove: 'Quitar',
  // The 3 has to agree with "de 3 a 30" in `tnMax`, as neither text receives the limit as an
  // argument.
  tnAutoStart: (date) => `Empieza sola el ${date} si se han unido al menos 3 miembros.`,
  tnTest: 'MODO DE PRUEBA: no se mueve dinero real. Los miembros tocan "Pagar ahora" para simular su cuota.',
  tnHowTitle: 'Cómo funciona',
  tnHow:
    '• En cada vencimiento, todos los miembros excepto quien recibe deben la cuota.\n• Tu teléfono te pide automáticamente el PIN de Mobile Money. También puedes tocar Pagar ahora.\n• Con retraso después del tiempo de margen: se añade la multa. Si 48 horas más tarde sigue sin pagarse: se sigue debiendo y cuenta como cuota sin pagar.\n• El dinero se retiene de forma segura y va directamente a quien recibe cuando la ronda está completa. Quien tenga cuotas propias sin pagar espera hasta pagarlas.\n• Nadie puede repartir el dinero antes de tiempo, ni siquiera quien creó la tontina. Todo queda escrito en la lista de actividad.',
  tnStrikes: 'sin pagar',
  // `round` may be undefined by its type, which the kinds that don't print it tolerate.
  tnEvent: (kind, name, round, amount) => {
    // The labels are codes from the data and stay in English. Translating one would send its
    // events to `default`, where the bare code is displayed.
    switch (kind) {
      case 'created':
        return 'Tontina creada';
      case 'joined':
        return `${name} se unió`;
      case 'left':
        return `${name} salió`;
      case 'removed':
        return `${name} fue eliminado`;
      case 'started':
        return 'Empezó: se sorteó el orden para recibir';
      // Here and in `round_closed` the round has to be present, or the text reads "Ronda
      // undefined".
      case 'round_open':
        return `Ronda ${round} abierta, recibe ${name}`;
      case 'paid':
        return `${name} pagó`;
      case 'fined':
        return `${name} recibió una multa por retraso de ${amount}`;
      case 'round_closed':
        return `Ronda ${round} cerrada`;
      // Money that a member receives, with its amount; `paid` is money that a member gives and
      // names no amount.
      case 'paid_out':
        return `${name} recibió ${amount}`;
      case 'finished':
        return 'Tontina terminada';
      case 'cancelled':
        return 'Tontina cancelada';
      case 'attempt_failed':
        return `${name}: el pago no se realizó, se volverá a pedir`;
      // Promises a new request, as `attempt_failed` does. `returned` reports a refund without that
      // promise, so the two texts must stay different.
      case 'refunded':
        return `${name}: pago reembolsado, se volverá a pedir`;
      case 'returned':
        return `${name}: pago reembolsado`;
      case 'share':
        return `${name} eligió una participación`;
      case 'rules':
        return 'Quien creó la tontina cambió las reglas';
      case 'meeting_fine':
        return `${name}: multa de reunión de ${amount}`;
      default:
        return kind;
    }
  },
  tnHandsTitle: 'Manos extra y múltiplos',
  tnHandsHint:
    'Una mano = un turno más: una persona puede tomar 2 o 3 manos, paga por cada una y recibe el dinero de cada una por separado. Un múltiplo = pagar 2×, 3×… y recibir 2×, 3× en UN SOLO turno. Todos recuperan siempre exactamente lo que pagaron.',
  tnMaxHands: 'Manos permitidas por persona (1 = normal)',
  tnMaxMult: 'Múltiplo permitido (1 = normal)',
  tnFineAbsent: 'Multa por faltar a una reunión presencial (FCFA, 0 = ninguna)',
  tnFineLateMeet: 'Multa por llegar tarde a una reunión presencial (FCFA, 0 = ninguna)',
  tnMeetNote:
    'Tú, que creaste la tontina, marcas quién vino, quién llegó tarde y quién faltó. La multa va al miembro que recibe esa ronda.',
  tnTooLarge:
    'Demasiado grande: cuota × múltiplo máximo × múltiplo máximo × manos debe quedar por debajo de 650 000 FCFA. Baja alguno de ellos.',
  tnYourShare: 'Tu participación',
  tnHandsLabel: 'Manos',
  tnMultLabel: 'Múltiplo',
  // The first number is how often the member receives, the second how much larger the sums are: 2
  // and 3 give "recibes 2 vez/veces" and "se multiplica por 3".
  tnShareLine: (hands, multiple) =>
    `${hands} mano(s) × ${multiple}: recibes ${hands} vez/veces, y lo que pagas y recibes se multiplica por ${multiple}.`,
  tnMyShare: 'Mi participación',
  tnSaveShare: 'Guardar mi participación',
  tnRulesTitle: 'Reglas',
  tnEditRules: 'Cambiar multas y tiempo de margen',
  tnRulesNote: 'Un cambio solo cuenta para lo que viene después. Se avisa a todos.',
  tnSave: 'Guardar',
  tnMeetTitle: 'Reunión presencial',
  tnMeetHint: 'Elige la ronda y luego marca a cada miembro.',
  tnMeetRound: (round) => `Ronda ${round}`,
  tnPresent: 'Presente',
  tnLateMeet: 'Tarde',
  tnAbsent: 'Ausente',
  tnAskPay: 'Pedir a alguien que pague',
  // Repeats the label of `tnSponsorEntry` as the last step of the path, so the two have to be
  // changed together.
  tnSponsorShareText: (tontine, code) =>
    `Por favor, paga mi cuota de la tontina "${tontine}": en Ruzuvavi, Billetera › Tontinas › Pagar por un miembro, código ${code}`,
  tnPaidBy: (name) => `Pagado por ${name}`,
  tnFineKindAbsent: 'Multa por ausencia',
  tnFineKindLate: 'Multa por llegar tarde',
  // The fixed plural "manos" is right because that part appears from 2 hands on. 2 and 1 give "2
  // manos", 1 and 2 give "×2", and 1 and 1 leave an empty string after the filter.
  tnShareTag: (hands, multiple) =>
    [hands > 1 && `${hands} manos`, multiple > 1 && `×${multiple}`].filter(Boolean).join(' '),
  // Absence comes first, lateness second. Both are strings, so swapped arguments would compile and
  // show the wrong fines.
  tnMeetFineLine: (absent, late) => `Multas de reunión: ausencia ${absent}, retraso ${late}.`,
  // Both numbers are upper limits: 3 and 2 give "Hasta 3 mano(s) por persona, múltiplo de hasta
  // ×2".
  tnHandsLine: (hands, multiple) => `Hasta ${hands} mano(s) por persona, múltiplo de hasta ×${multiple}.`,
  tnSponsorEntry: 'Pagar por un miembro',
  tnSponsorTitle: 'Pagar por un miembro',
  tnSponsorHint:
    'Escribe el código que te envió el miembro. No hace falta que estés en la tontina. Tu Mobile Money te pedirá el PIN.',
  // "Por" marks the member on whose behalf the user pays, not the one who receives the money.
  tnSponsorMember: (name) => `Por ${name}`,
  tnSponsorPayBtn: (amount) => `Pagar ${amount}`,
  tnSponsorDone: '¡Gracias! Se avisó al miembro de que pagaste.',
  tnSponsorPaid: 'Esta cuota ya está pagada.',
  tnErrShare: 'Esta participación no se permite en esta tontina, o la tontina tiene demasiadas manos (60 como máximo).',
  tnErrTooLarge: 'Demasiado grande: baja la cuota, las manos o el múltiplo.',
  tnErrSponsor: 'No puedes pagar esta cuota (ya está pagada, está en curso o eres quien recibe).',
  tnErrDueChanged: 'El importe ha cambiado. Comprueba el nuevo antes de pagar.',
};
