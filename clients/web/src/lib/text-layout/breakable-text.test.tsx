// @vitest-environment jsdom
import { cleanup, render } from '@testing-library/react';
import { afterEach, expect, it } from 'vitest';

afterEach(cleanup);

/**
 * LONG_WORD needs 3000 characters without a space, so with one letter less this word would stay
 * whole.
 */
const NAME = 'ب'.repeat(3000);
const Author = () => <>by {NAME}</>;

it('lets a long word break in every element, also beside other text, and copies as it is', () => {
  const { container } = render(
    <p title={NAME}>
      <Author />, {2} days ago
    </p>,
  );
  // The 3000 letters become 30 pieces of 100, with a `wbr` between neighbours: 29. The short
  // strings beside them get none.
  expect(container.querySelectorAll('wbr')).toHaveLength(29);
  expect(container.textContent).toBe(`by ${NAME}, 2 days ago`);
});

it('leaves elements alone that hold text only, and ordinary text', () => {
  const ordinary = 'Read the log. '.repeat(100);
  const { container } = render(
    <>
      <select>
        <option>{NAME}</option>
      </select>
      <p>{ordinary}</p>
    </>,
  );
  expect(container.querySelector('wbr')).toBeNull();
  // A single text node: 1400 characters without a long word come back as the same string.
  expect(container.querySelector('p')?.childNodes).toHaveLength(1);
});

it('draws the letters of a field plainly only where accents pile up', () => {
  const { container } = render(
    <>
      <input readOnly value={`a${'\u0301'.repeat(3000)}`} />
      <input readOnly value={'Příliš žluťoučký kůň. '.repeat(200)} />
    </>,
  );
  const fields = [...container.querySelectorAll('input')];
  // 3000 accents are more than the 2000 that STACK looks for. The other value is long too, but has
  // no such pile.
  expect(fields.map(({ style }) => style.unicodeBidi)).toEqual(['bidi-override', '']);
});
