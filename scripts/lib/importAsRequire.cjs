// Jest runs the app's modules the old way, where `import()` is not to be had.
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
