// The two modes of interaction with an agent.

/** A terminal. Every agent has it unless it says otherwise. */
export const POD_MODE_PTY = 'pty';
/** The agent panel: messages, plan and permissions instead of a terminal. */
export const POD_MODE_ACP = 'acp';
