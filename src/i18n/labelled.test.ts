import { labelled } from './labelled';
import { greeted, listed } from './listed';

test.each([
  ['en', 'Total: 5', 'Awa, Dan', 'Hi, Awa'],
  ['fr', 'Total\u00a0: 5', 'Awa, Dan', 'Hi, Awa'],
  ['ar', 'Total: 5', 'Awa، Dan', 'Hi، Awa'],
  ['ja', 'Total：5', 'Awa、Dan', 'Hi、Awa'],
  ['zh', 'Total：5', 'Awa、Dan', 'Hi，Awa'],
])('labels, lists and greetings in "%s" have its own signs', (lang, label, list, greeting) => {
  expect([labelled('Total', '5', lang), listed(['Awa', 'Dan'], lang), greeted('Hi', 'Awa', lang)]).toEqual([
    label,
    list,
    greeting,
  ]);
});
