import { sizeInHead } from './pictureHead';

// The beginnings of files with 300 × 200 pixels.
test.each([
  ['PNG', 'iVBORw0KGgoAAAANSUhEUgAAASwAAADICAYAAABS39w='],
  ['GIF', 'R0lGODlhLAHIAIAAAAAAAP///yH5BAEAAAAALAAAAAA='],
  ['lossy WebP', 'UklGRu4AAABXRUJQVlA4IOIAAAAQEQCdASosAcgAPtE='],
  ['lossless WebP', 'UklGRh4AAABXRUJQVlA4TBEAAAAvK8ExAAfQmap2pv8='],
  ['WebP with a colour profile', 'UklGRtACAABXRUJQVlA4WAoAAAAgAAAAKwEAxwAASUM='],
  ['JPEG whose size comes after a table', '/9j/4AAGAAAAAP//xAAEAAD/wgARCADIASwDASIAAhEBAxE='],
])('reads the size of a %s', async (_, head) => {
  const bytes = new Uint8Array(Buffer.from(head, 'base64'));
  const read = async (offset: number, length: number) => bytes.subarray(offset, offset + length);
  expect(await sizeInHead(read)).toEqual({ width: 300, height: 200 });
  expect(await sizeInHead(async () => bytes.subarray(0, 9))).toBeNull();
});
