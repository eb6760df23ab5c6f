import type { tontines as English } from '../en/tontines';

export const tontines: typeof English = {
  tnIntro:
    'Uma tontina (njangi) que funciona sozinha. Todos pagam na data certa por Mobile Money, as multas por atraso são adicionadas automaticamente, e o dinheiro de cada rodada vai direto para o membro da vez. Não é preciso tesoureiro.',
  tnNew: 'Criar uma tontina',
  tnJoinCode: 'Entrar com um código',
  tnEmpty: 'Você ainda não está em nenhuma tontina.',
  tnStForming: 'Esperando membros',
  tnStActive: 'Em andamento',
  tnStDone: 'Terminada',
  tnStCancelled: 'Cancelada',
  tnMembersOf: (members, max) => `${members} de ${max} membros`,
  tnPerRound: (amount) => `${amount} por rodada`,
  tnFreqWeekly: 'toda semana',
  tnFreqBiweekly: 'a cada 2 semanas',
  tnFreqMonthly: 'todo mês',
  tnOwe: (amount) => `Você deve ${amount}`,
  tnReceiveOn: (date) => `Você recebe em ${date}`,
  tnStartsOn: (date) => `Começa em ${date}`,
  tnCreateTitle: 'Nova tontina',
  tnName: 'Nome',
  tnNamePh: 'ex.: Njangi des mamans',
  tnAmount: 'Contribuição por membro (FCFA)',
  tnFreq: 'Com que frequência',
  tnStart: 'Primeira ronda',
  tnStartIn1h: 'Em 1 hora',
  tnStartTomorrow: 'Amanhã às 9:00',
  tnStart3d: 'Em 3 dias',
  tnStart1w: 'Em 1 semana',
  tnStart2w: 'Em 2 semanas',
  tnMax: 'Número de membros (3 a 30)',
  tnOrder: 'Quem recebe primeiro',
  tnOrderRandom: 'Por sorteio',
  tnOrderJoin: 'Ordem de entrada',
  tnFine: 'Multa por atraso',
  tnFineNone: 'Nenhuma',
  tnFineFixed: 'Valor fixo',
  tnFinePercent: 'Percentagem',
  tnFineValueFixed: 'Multa (FCFA)',
  tnFineValuePct: 'Multa (% da contribuição, 1 a 50)',
  tnGrace: 'Horas permitidas após o vencimento (0 a 168)',
  tnNote: 'Regras ou nota (opcional)',
  tnCreate: 'Criar tontina',
  tnPotInfo: (amount) => `Um grupo completo paga ${amount} por rodada (quem recebe não paga a própria rodada).`,
  tnJoinTitle: 'Entrar em uma tontina',
  tnCodeLabel: 'Código de convite',
  tnFind: 'Buscar',
  tnCodeNotFound: 'Nenhuma tontina com este código.',
  tnConsent: (amount, frequency) =>
    `Ao entrar, você concorda em pagar ${amount} ${frequency} por Mobile Money. Seu celular pedirá seu PIN a cada vez. O Ruzuvavi não guarda seu dinheiro: ele vai para o membro da vez.`,
  tnFineNoneLine: 'Não há multa por atraso.',
  tnFineLine: (fine, hours) =>
    `Uma contribuição com mais de ${hours} hora${hours === 1 ? '' : 's'} de atraso recebe uma multa de ${fine}.`,
  tnJoinBtn: 'Entrar nesta tontina',
  tnAlready: 'Você já está nesta tontina.',
  tnOpen: 'Abrir',
  tnErrNoWallet: 'Primeiro adicione seu número de Mobile Money na Carteira.',
  tnErrFull: 'Esta tontina está cheia.',
  tnErrStarted: 'Esta tontina já começou.',
  tnErrGeneric: 'Algo deu errado. Verifique sua conexão e tente de novo.',
  tnPot: 'Total desta rodada',
  tnRoundOf: (round, total) => `Rodada ${round} de ${total}`,
  tnReceiver: (name) => `${name} recebe`,
  tnYouReceive: 'Você recebe esta rodada',
  tnYourDues: 'Suas contribuições',
  tnNoDues: 'Nada a pagar agora.',
  tnPayNow: (amount) => `Pagar ${amount} agora`,
  tnPayAuto: 'Seu celular também pede o PIN automaticamente na data de vencimento.',
  tnPaying: 'Esperando seu PIN no seu celular…',
  tnPaidOk: 'Pago',
  tnPending: 'A pagar',
  tnLateTag: 'Atrasado',
  tnMissed: 'Não pago',
  tnDueBy: (date) => `Vence ${date}`,
  tnFineTag: (amount) => `+ multa ${amount}`,
  tnMembersTitle: 'Membros',
  tnRoundsTitle: 'Rondas',
  tnActivity: 'Atividade',
  tnInvite: 'Código de convite',
  tnShare: 'Compartilhar convite',
  tnShareText: (tontine, code) => `Entre na minha tontina "${tontine}" no Ruzuvavi com este código: ${code}`,
  tnChat: 'Conversa do grupo',
  tnStartNow: 'Começar agora',
  tnStartNowAsk: 'Começar a tontina agora? A ordem de recebimento é sorteada e ninguém mais pode entrar depois.',
  tnCancelT: 'Cancelar esta tontina',
  tnCancelAsk: 'Cancelar esta tontina? Nada foi pago ainda.',
  tnLeave: 'Sair',
  tnLeaveAsk: 'Sair desta tontina?',
  tnRemove: 'Remover',
  tnAutoStart: (date) => `Ela começa sozinha em ${date} se pelo menos 3 membros tiverem entrado.`,
  tnTest:
    'MODO DE TESTE: nenhum dinheiro real é movimentado. Os membros tocam em "Pagar agora" para simular a contribuição.',
  tnHowTitle: 'Como funciona',
  tnHow:
    '• Em cada vencimento, todos os membros, menos quem recebe, devem a contribuição.\n• Seu celular pede automaticamente seu PIN do Mobile Money. Você também pode tocar em Pagar agora.\n• Atraso além da tolerância: a multa é adicionada. Se ainda não for paga 48 horas depois: ela continua devida e conta como contribuição não paga.\n• O dinheiro fica retido com segurança e vai direto para quem recebe quando a rodada está completa. Quem recebe e tem contribuições próprias em atraso espera até pagar.\n• Ninguém pode repassar o dinheiro antes da hora, nem mesmo quem criou a tontina. Tudo fica escrito na lista de atividades.',
  tnStrikes: 'não paga(s)',
  tnEvent: (kind, name, round, amount) => {
    switch (kind) {
      case 'created':
        return 'Tontina criada';
      case 'joined':
        return `${name} entrou`;
      case 'left':
        return `${name} saiu`;
      case 'removed':
        return `${name} foi removido`;
      case 'started':
        return 'Começou: a ordem de recebimento foi sorteada';
      case 'round_open':
        return `Rodada ${round} aberta, ${name} recebe`;
      case 'paid':
        return `${name} pagou`;
      case 'fined':
        return `${name} recebeu uma multa por atraso de ${amount}`;
      case 'round_closed':
        return `Rodada ${round} encerrada`;
      case 'paid_out':
        return `${name} recebeu ${amount}`;
      case 'finished':
        return 'Tontina terminada';
      case 'cancelled':
        return 'Tontina cancelada';
      case 'attempt_failed':
        return `${name}: o pagamento não foi concluído, será pedido de novo`;
      case 'refunded':
        return `${name}: pagamento reembolsado, será pedido de novo`;
      case 'returned':
        return `${name}: pagamento reembolsado`;
      case 'share':
        return `${name} escolheu uma participação`;
      case 'rules':
        return 'O criador mudou as regras';
      case 'meeting_fine':
        return `${name}: multa de reunião de ${amount}`;
      default:
        return kind;
    }
  },
  tnHandsTitle: 'Mãos extras e múltiplos',
  tnHandsHint:
    'Uma mão = mais uma vez na fila: uma pessoa pode ter 2 ou 3 mãos, paga por cada uma e recebe separadamente por cada uma. Um múltiplo = pagar 2×, 3×… e receber 2×, 3× de UMA SÓ vez. Todos sempre recebem de volta exatamente o que pagaram.',
  tnMaxHands: 'Mãos permitidas por pessoa (1 = normal)',
  tnMaxMult: 'Múltiplo permitido (1 = normal)',
  tnFineAbsent: 'Multa por faltar a uma reunião presencial (FCFA, 0 = nenhuma)',
  tnFineLateMeet: 'Multa por chegar atrasado a uma reunião presencial (FCFA, 0 = nenhuma)',
  tnMeetNote:
    'Você (o criador) marca quem veio, quem se atrasou e quem faltou. A multa vai para o membro que recebe essa rodada.',
  tnTooLarge:
    'Grande demais: contribuição × maior múltiplo × maior múltiplo × mãos precisa ficar abaixo de 650.000 FCFA. Diminua um deles.',
  tnYourShare: 'Sua participação',
  tnHandsLabel: 'Mãos',
  tnMultLabel: 'Múltiplo',
  tnShareLine: (hands, multiple) =>
    `${hands} mão(s) × ${multiple}: você recebe ${hands} vez(es), e o que você paga e recebe é ${multiple} vezes maior.`,
  tnMyShare: 'Minha participação',
  tnSaveShare: 'Salvar minha participação',
  tnRulesTitle: 'Regras',
  tnEditRules: 'Mudar multas e tolerância',
  tnRulesNote: 'Uma mudança só vale para o que vem depois. Todos são avisados.',
  tnSave: 'Salvar',
  tnMeetTitle: 'Reunião presencial',
  tnMeetHint: 'Escolha a rodada e depois marque cada membro.',
  tnMeetRound: (round) => `Rodada ${round}`,
  tnPresent: 'Presente',
  tnLateMeet: 'Atrasado',
  tnAbsent: 'Ausente',
  tnAskPay: 'Pedir a alguém para pagar',
  tnSponsorShareText: (tontine, code) =>
    `Por favor, pague minha contribuição da tontina "${tontine}": no Ruzuvavi, Carteira › Tontinas › Pagar por um membro, código ${code}`,
  tnPaidBy: (name) => `Pago por ${name}`,
  tnFineKindAbsent: 'Multa por ausência',
  tnFineKindLate: 'Multa por atraso na reunião',
  tnShareTag: (hands, multiple) =>
    [hands > 1 && `${hands} mãos`, multiple > 1 && `×${multiple}`].filter(Boolean).join(' '),
  tnMeetFineLine: (absent, late) => `Multas de reunião: ausência ${absent}, atraso ${late}.`,
  tnHandsLine: (hands, multiple) => `Até ${hands} mão(s) por pessoa, múltiplo até ×${multiple}.`,
  tnSponsorEntry: 'Pagar por um membro',
  tnSponsorTitle: 'Pagar por um membro',
  tnSponsorHint:
    'Digite o código que o membro enviou para você. Você não precisa estar na tontina. Seu Mobile Money pedirá seu PIN.',
  tnSponsorMember: (name) => `Por ${name}`,
  tnSponsorPayBtn: (amount) => `Pagar ${amount}`,
  tnSponsorDone: 'Obrigado! O membro foi avisado de que você pagou.',
  tnSponsorPaid: 'Esta já está paga.',
  tnErrShare: 'Esta participação não é permitida nesta tontina, ou a tontina tem mãos demais (60 no máximo).',
  tnErrTooLarge: 'Grande demais: diminua a contribuição, as mãos ou o múltiplo.',
  tnErrSponsor: 'Você não pode pagar esta contribuição (já paga, em andamento ou é você quem recebe).',
  tnErrDueChanged: 'O valor mudou. Confira o novo antes de pagar.',
};
