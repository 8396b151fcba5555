// @vitest-environment jsdom
import { cleanup, fireEvent, render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { useState } from 'react';
import { afterEach, expect, it } from 'vitest';
import { EnvVarsEditor } from './EnvVarsEditor.tsx';
import { type EnvVarRow, newRow, variablesOf } from './env-var-rows.ts';

afterEach(cleanup);

interface EditorProps {
  initial: readonly EnvVarRow[];
  onRows: (rows: readonly EnvVarRow[]) => void;
}

function Editor({ initial, onRows }: EditorProps) {
  const [rows, setRows] = useState(initial);
  onRows(rows);
  return <EnvVarsEditor rows={rows} onChange={setRows} />;
}

it('renders only the row that is edited, and each edit builds on the one before', async () => {
  let rows: readonly EnvVarRow[] = [];
  let drawings = 0;
  const watched: EnvVarRow = {
    id: 'watched',
    key: 'HOST',
    get value() {
      drawings += 1;
      return 'x';
    },
  };
  render(
    <Editor
      initial={[newRow({ key: 'PORT', value: '' }), watched]}
      onRows={(all) => {
        rows = all;
      }}
    />,
  );
  const drawnAtFirst = drawings;
  await userEvent.type(screen.getByLabelText('value 1'), '8080');
  expect(drawings).toBe(drawnAtFirst);

  fireEvent.paste(screen.getByLabelText('KEY 2'), { clipboardData: { getData: () => 'A=1\nB=2' } });
  expect(variablesOf(rows)).toEqual({ PORT: '8080', A: '1', B: '2' });
  await userEvent.click(screen.getByRole('button', { name: /A$/ }));
  expect(variablesOf(rows)).toEqual({ PORT: '8080', B: '2' });
});
