// The router imports the browser's `react-native` as a whole, whose index loads every component. This Babel plugin
// makes the index load each component on first use.
module.exports = ({ template }) => ({
  visitor: {
    Program(program, { filename }) {
      if (!filename?.endsWith('/react-native-web/dist/index.js')) return;
      const lazy = template.statement(
        'Object.defineProperty(exports, %%name%%, { enumerable: true, get: () => require(%%from%%).default });',
      );
      for (const line of program.get('body')) {
        const name = { type: 'StringLiteral', value: line.node.specifiers[0].exported.name };
        line.replaceWith(lazy({ name, from: line.node.source }));
      }
      program.unshiftContainer('body', template.ast('Object.defineProperty(exports, "__esModule", { value: true });'));
    },
  },
});
