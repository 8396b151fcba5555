// The logs that a runner has uploaded, and the way to ask for them.
import { Download, FileText, Upload } from 'lucide-react';
import { useEffect, useState } from 'react';
import { toast } from 'sonner';
import { Button } from '@/components/ui/Button.tsx';
import { Card } from '@/components/ui/Card.tsx';
import { ErrorState } from '@/components/ui/ErrorState.tsx';
import { RelativeTime } from '@/components/ui/RelativeTime.tsx';
import { SkeletonRows } from '@/components/ui/Skeleton.tsx';
import { Spinner } from '@/components/ui/Spinner.tsx';
import { StateTag } from '@/components/ui/StateTag.tsx';
import { Tooltip } from '@/components/ui/Tooltip.tsx';
import { useAsyncData } from '@/components/ui/use-async-data.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { useParams } from '@/lib/navigation/navigation.ts';
import { type CachedRunnerLog, listRunnerLogs, requestLogUpload } from '@/lib/runners/runner-client.ts';
import { outsideAddress } from '@/lib/window/outside-address.ts';
import { formatLogSize, isUnderWay, logStatus } from './log-uploads.ts';
import { PlainTable } from './PlainTable.tsx';

const POLL_INTERVAL = 5000;

export function RunnerLogsCard({ runnerId, runnerStatus }: { runnerId: number; runnerStatus: string }) {
  const t = useTranslations();
  const { org = '' } = useParams();
  const [uploading, setUploading] = useState(false);
  const {
    data: logs,
    refetch,
    loading,
  } = useAsyncData(async () => (await listRunnerLogs(org, runnerId)).items, [org, runnerId], {
    keepPreviousData: true,
  });

  const isPolling = logs !== undefined && isUnderWay(logs);
  useEffect(() => {
    if (!isPolling) return;
    const timer = setInterval(refetch, POLL_INTERVAL);
    return () => clearInterval(timer);
  }, [isPolling, refetch]);

  const upload = async () => {
    setUploading(true);
    try {
      await requestLogUpload(org, runnerId);
      toast.success(t('runners.logs.uploadSuccess'));
      await refetch();
    } catch (error) {
      console.error('Failed to request a log upload:', error);
      toast.error(t('runners.logs.uploadFailed'));
    }
    setUploading(false);
  };

  const isOnline = runnerStatus === 'online';
  return (
    <Card
      flush
      className="@2xl:col-span-2"
      title={
        <span className="flex items-center gap-2">
          <FileText className="size-4 text-muted-foreground" />
          {t('runners.logs.title')}
        </span>
      }
      actions={
        <Tooltip content={isOnline ? undefined : t('runners.logs.offlineHint')}>
          <span>
            <Button
              type="button"
              variant="outline"
              size="sm"
              loading={uploading}
              disabled={!isOnline}
              onClick={upload}
            >
              {!uploading && <Upload />}
              {t(uploading ? 'runners.logs.uploading' : 'runners.logs.upload')}
            </Button>
          </span>
        </Tooltip>
      }
    >
      {logs ? (
        <LogTable logs={logs} />
      ) : loading ? (
        <SkeletonRows rows={2} className="p-2" />
      ) : (
        <ErrorState size="compact" title="The logs could not be loaded" onRetry={refetch} />
      )}
    </Card>
  );
}

function LogTable({ logs }: { logs: readonly CachedRunnerLog[] }) {
  const t = useTranslations();
  return (
    <PlainTable
      rows={logs}
      keyOf={(log) => log.id}
      empty={t('runners.logs.noLogs')}
      columns={[
        { title: t('runners.detail.status'), cell: ({ status }) => <LogStatus status={status} /> },
        {
          title: t('runners.logs.size'),
          cell: ({ size_bytes }) => (size_bytes > 0 ? formatLogSize(size_bytes) : '-'),
          className: 'text-right tabular-nums',
        },
        {
          title: t('runners.logs.requestedAt'),
          cell: ({ created_at }) => <RelativeTime time={created_at} format="words" missing="-" />,
        },
        { title: t('runners.detail.actions'), cell: (log) => <LogOutcome log={log} /> },
      ]}
    />
  );
}

function LogStatus({ status }: { status: string }) {
  const t = useTranslations();
  const { tone, isActive, labelKey } = logStatus(status);
  return (
    <StateTag tone={tone} icon={isActive && <Spinner size="sm" className="size-3" />}>
      {t(labelKey)}
    </StateTag>
  );
}

function LogOutcome({ log: { status, download_url, error_message } }: { log: CachedRunnerLog }) {
  const t = useTranslations('runners.logs');
  const address = status === 'completed' ? outsideAddress(download_url) : undefined;
  if (address?.startsWith('http')) {
    return (
      <a
        href={address}
        target="_blank"
        rel="noreferrer noopener"
        className="focus-ring inline-flex items-center gap-1 rounded-sm text-primary hover:underline"
      >
        <Download className="size-4" />
        {t('download')}
      </a>
    );
  }
  if (status === 'failed' && error_message) {
    return (
      <span className="block max-w-60 truncate text-destructive" title={error_message}>
        {error_message}
      </span>
    );
  }
  return '-';
}
