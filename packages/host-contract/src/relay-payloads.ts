// What the host pushes to a window about a pod's relay traffic.

export interface RelayOutputPayload {
  podKey: string;
  subId: string;
  attemptId: string;
  data: Uint8Array;
  /** The subscription began with more than fits here: the rest comes next. */
  isBeginning?: true;
}

/** Status and agent-protocol events carry the core's JSON text unchanged. */
export interface RelayJsonPayload {
  podKey: string;
  json: string;
}

export interface RelayPodDisconnectedPayload {
  podKey: string;
  generation: number;
}
