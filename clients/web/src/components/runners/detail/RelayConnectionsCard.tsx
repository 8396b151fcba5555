// The relay connections of a runner's pods.
import { Card } from '@/components/ui/Card.tsx';
import { DataTable } from '@/components/ui/DataTable.tsx';
import { RelativeTime } from '@/components/ui/RelativeTime.tsx';
import { StateTag } from '@/components/ui/StateTag.tsx';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import type { CachedRelayConnection } from '@/lib/runners/runner-client.ts';
import { extractRelayHost } from './relay-host.ts';

/**
 * Shows the relay connections it is given as a table, with their number in the title. It fetches
 * nothing and keeps no state, so the rows change only when the parent passes another list. Rows
 * are keyed by pod, which requires that a pod appears at most once in the list.
 */
export function RelayConnectionsCard({ connections }: { connections: readonly CachedRelayConnection[] }) {
  const t = useTranslations();
  // Without connections the whole card is left out, so its title never shows a count of 0.
  if (connections.length === 0) return null;
  return (
    <Card
      flush
      title={`${t('runners.detail.relayConnections')} (${connections.length})`}
      className="@2xl:col-span-2"
    >
      <DataTable
        className="rounded-none border-0"
        label={t('runners.detail.relayConnections')}
        empty=""
        items={connections}
        keyOf={(connection) => connection.pod_key}
        columns={[
          { id: 'pod', header: 'Pod', cell: ({ pod_key }) => pod_key, className: 'font-mono' },
          { id: 'relay', header: 'Relay', grows: true, cell: ({ relay_url }) => extractRelayHost(relay_url) },
          {
            id: 'status',
            header: t('runners.detail.status'),
            // Color and text come from the same flag, so they can't contradict each other.
            cell: ({ connected }) => (
              <StateTag tone={connected ? 'success' : 'neutral'}>
                {t(connected ? 'common.connected' : 'common.disconnected')}
              </StateTag>
            ),
          },
          {
            id: 'since',
            header: t('runners.detail.connectedSince'),
            // The dash stands in for a connection that has no start time.
            cell: ({ connected_at }) => <RelativeTime time={connected_at} format="words" missing="-" />,
          },
        ]}
      />
    </Card>
  );
}
