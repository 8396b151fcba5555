/*
 * Checks how addresses are matched to embeddable players, first for embed blocks and then for
 * video blocks. Both tables mix real service hosts with addresses that merely contain a service's
 * name, which must get no player.
 */
import { expect, it } from 'vitest';
import { detectEmbedProvider, detectProvider, embedURL } from './outside-players.ts';

// An undefined frame means the service is recognised but has nothing to play: `abc` is shorter
// than the six characters a YouTube id needs. In the Figma row, parsing turns the space into
// `%20`, and encoding the whole address then makes it `%2520`.
it.each([
  ['https://www.youtube.com/watch?v=dQw4w9WgXcQ&t=3', 'youtube', 'https://www.youtube.com/embed/dQw4w9WgXcQ'],
  ['http://youtu.be/dQw4w9WgXcQ', 'youtube', 'https://www.youtube.com/embed/dQw4w9WgXcQ'],
  ['https://youtube.com/watch?v=abc', 'youtube', undefined],
  ['https://vimeo.com/7654321', 'vimeo', 'https://player.vimeo.com/video/7654321'],
  [
    'https://www.figma.com/file/a b?x=1&y=2',
    'figma',
    'https://www.figma.com/embed?embed_host=corvantile&url=https%3A%2F%2Fwww.figma.com%2Ffile%2Fa%2520b%3Fx%3D1%26y%3D2',
  ],
  ['https://www.loom.com/share/ab-12?sid=3', 'loom', 'https://www.loom.com/embed/ab-12'],
  ['https://www.loom.com/looms/videos', 'loom', undefined],
  ['https://codesandbox.io/s/tide-clock', 'codesandbox', 'https://codesandbox.io/embed/tide-clock'],
  ['https://harbor.example/?next=youtube.com/watch?v=dQw4w9WgXcQ', 'generic', undefined],
  ['https://youtube.com.harbor.example/watch?v=dQw4w9WgXcQ', 'generic', undefined],
  ['https://notvimeo.com/7654321', 'generic', undefined],
  ['javascript:alert("https://vimeo.com/7654321")', 'generic', undefined],
  ['', 'none', undefined],
])('an embed of %j is of the kind %s', (address, name, frame) => {
  // `toEqual` ignores undefined properties, so a missing `frame` and an undefined one both pass.
  expect(detectEmbedProvider(address)).toEqual({
    name,
    ...(name !== 'none' && name !== 'generic' && { frame }),
  });
});

it.each([
  ['https://vimeo.com/7654321', 'vimeo', 'https://player.vimeo.com/video/7654321'],
  ['https://www.youtube.com/watch?v=abc', 'youtube', 'https://www.youtube.com/watch?v=abc'],
  ['https://harbor.example/vimeo.com/7654321', 'native', 'https://harbor.example/vimeo.com/7654321'],
  ['clips/tide.mp4', 'native', 'clips/tide.mp4'],
])('a video at %s plays by %s', (address, provider, frame) => {
  expect(detectProvider(address)).toBe(provider);
  // Without a playable id, the page address itself is returned; `native` returns even a relative
  // path unchanged.
  expect(embedURL(address, detectProvider(address))).toBe(frame);
});
