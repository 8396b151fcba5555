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

export const ACTIVITY_ICONS: Readonly<Record<string, LucideIcon>> = {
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
