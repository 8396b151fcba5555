// The icons of the activities, by their key in the activity table.
import {
  Blocks,
  FolderGit2,
  Layers,
  type LucideIcon,
  MessageSquare,
  Network,
  Repeat,
  Server,
  Settings,
  SquareTerminal,
  Ticket,
} from 'lucide-react';
import type { Activity } from '@/lib/layout/activities.ts';

export const ACTIVITY_ICONS: Readonly<Record<Activity['icon'] | 'repository' | 'server', LucideIcon>> = {
  terminal: SquareTerminal,
  ticket: Ticket,
  network: Network,
  'message-square': MessageSquare,
  repeat: Repeat,
  blocks: Blocks,
  repository: FolderGit2,
  server: Server,
  settings: Settings,
  layers: Layers,
};
