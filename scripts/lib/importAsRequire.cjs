// Jest runs the app as CommonJS modules, in which `import()` does not work.
module.exports = ({ template }) => ({
  visitor: {
    ImportExpression(path) {
      path.replaceWith(template.expression.ast`Promise.resolve().then(() => require(${path.node.source}))`);
    },
    Import({ parentPath }) {
      const [source] = parentPath.node.arguments;
      parentPath.replaceWith(template.expression.ast`Promise.resolve().then(() => require(${source}))`);
    },
  },
});
