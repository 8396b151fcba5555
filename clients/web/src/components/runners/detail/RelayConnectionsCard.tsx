// The relay connections of a runner's pods.
import { Card } from '@/components/ui/Card.tsx';
import { RelativeTime } from '@/components/ui/RelativeTime.tsx';
import { StateTag } from '@/components/ui/StateTag.tsx';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import type { CachedRelayConnection } from '@/lib/runners/runner-client.ts';
import { PlainTable } from './PlainTable.tsx';

/** Host and port of an address; a text that is none stays as it is. */
export function extractRelayHost(url: string): string {
  return URL.parse(url)?.host || url;
}

export function RelayConnectionsCard({ connections }: { connections: readonly CachedRelayConnection[] }) {
  const t = useTranslations();
  if (connections.length === 0) return null;
  return (
    <Card
      flush
      title={`${t('runners.detail.relayConnections')} (${connections.length})`}
      className="@2xl:col-span-2"
    >
      <PlainTable
        rows={connections}
        keyOf={(connection) => connection.pod_key}
        columns={[
          { title: 'Pod', cell: ({ pod_key }) => pod_key, className: 'font-mono text-sm' },
          { title: 'Relay', cell: ({ relay_url }) => extractRelayHost(relay_url) },
          {
            title: t('runners.detail.status'),
            cell: ({ connected }) => (
              <StateTag tone={connected ? 'success' : 'neutral'}>
                {t(connected ? 'common.connected' : 'common.disconnected')}
              </StateTag>
            ),
          },
          {
            title: t('runners.detail.connectedSince'),
            cell: ({ connected_at }) => <RelativeTime time={connected_at} format="words" missing="-" />,
          },
        ]}
      />
    </Card>
  );
}
