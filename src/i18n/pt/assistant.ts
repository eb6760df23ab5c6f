import type { assistant as English } from '../en/assistant';

export const assistant: typeof English = {
  transcriptEmpty: '(nenhuma palavra ouvida)',
  transcribeUnsupported:
    'Passar voz para texto exige Android 13 ou mais novo, com reconhecimento de fala no aparelho (serviços de fala do Google).',
  transcribeLanguage:
    'Este idioma ainda não está no seu celular. Ele está sendo baixado agora — tente de novo em alguns minutos (o Wi-Fi ajuda).',
  transcribeFailed: 'Não foi possível passar esta mensagem de voz para texto.',
  alreadyInLanguage: 'Esta mensagem já está no seu idioma.',
  translateUnsupported: 'Para traduzir é preciso a versão mais recente do Ruzuvavi no Android.',
  translateDownloadFailed:
    'Não foi possível baixar o dicionário deste idioma. Verifique sua internet (com "Economia máxima de dados" ativada, ele espera pelo Wi-Fi) e tente de novo.',
  translateLanguage: 'Este idioma ainda não pode ser traduzido.',
  translateFailed: 'Não foi possível traduzir esta mensagem.',
  aiSub: 'Sua assistente · responde no seu idioma',
  aiNotice:
    'A Ruzu AI só vê o que você digita aqui — não suas conversas. As mensagens para a Ruzu AI não são criptografadas de ponta a ponta: elas são enviadas à Anthropic (Claude) para obter uma resposta. Confira as respostas importantes.',
  aiAsk: 'Pergunte à Ruzu AI…',
  aiClear: 'Limpar esta conversa?',
  aiIdea1: 'Escreva uma mensagem educada para lembrar um cliente de me pagar',
  aiIdea2: 'Traduza para o francês: "Onde fica a farmácia mais próxima?"',
  aiIdea3: 'Me dê uma receita simples de ndolé',
  aiIdea4: 'Escreva uma mensagem de aniversário para minha mãe',
  miniAppPhoneOnly: 'Os miniapps só abrem no seu celular.',
  miniAppUnavailable: 'Este miniapp não está disponível.',
  aiSuggestReply: 'Sugerir resposta',
  aiSuggestReplyHint: 'A Ruzu AI escreve até 3 rascunhos curtos. Nada é enviado até que o envie.',
  aiSuggesting: 'A escrever sugestões…',
  aiSuggestions: 'Respostas sugeridas: toque numa para a pôr na caixa de mensagem e a editar.',
  aiUseDraft: (text) => `Pôr na caixa de mensagem: ${text}`,
  aiSuggestNote: 'Rascunhos da IA: verifique antes de enviar.',
  aiSuggestAgree: 'Sugerir respostas',
};
